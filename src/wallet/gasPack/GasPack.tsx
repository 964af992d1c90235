/*
 * Shows the prepaid gas balance with the top-ups still on their way, a form for topping up, an
 * explanation and the ledger. loadGasPack gathers the data into a single answer, and pulling down,
 * polling, a finished top-up and the ledger's retry button reload that same answer. Every reload
 * first retries the stored top-ups, so polling is also what moves a waiting one forward.
 */
import { type ReactNode, useEffect } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { Gas, type GasStatus } from '../../api/wallet'
import { getChain } from '../../chains/catalogue'
import { formatDollars } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { RefreshControl } from '../../platform/RefreshControl'
import { repeatWhileVisible } from '../../platform/repeatWhileVisible'
import { LoadState } from '../../ui/EmptyState'
import { Screen } from '../../ui/headers'
import { OneLine, Text } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { color, ff, S, theme } from '../../ui/theme'
import { useLoad } from '../../ui/useLoad'
import { LedgerCard } from './LedgerCard'
import {
  isCreditOf,
  loadPending,
  type PendingCredit,
  paymentStatuses,
  retryPending,
} from './pendingCredits'
import { RechargeCard } from './RechargeCard'

/**
 * Every round repeats the whole of loadGasPack, including the reports of pending top-ups, so a
 * shorter interval multiplies several requests.
 */
const POLL_MS = 5000

/** The prepaid credit that pays sponsored network fees. */
export function GasPack() {
  const t = useT()
  const { load, retry } = useLoad('gas', loadGasPack)
  // Turns false once a reload finds no pending top-up to show, which ends the polling.
  const isWaiting = load.status === 'ready' && load.answer.pending.length > 0

  // Depends on the boolean and not on the list, so a new list alone doesn't restart the interval.
  // What repeatWhileVisible returns serves as React's cleanup.
  useEffect(() => {
    if (!isWaiting) return
    return repeatWhileVisible(retry, POLL_MS)
  }, [isWaiting, retry])

  return (
    <Screen title={t('Gas 费包')}>
      {load.status !== 'ready' ? (
        <LoadState load={load} onRetry={() => void retry()} />
      ) : (
        <ScrollView
          {...besideKeyboard}
          contentContainerStyle={{ padding: 16, paddingBottom: 32 }}
          refreshControl={<RefreshControl refreshing={false} onRefresh={() => void retry()} />}
        >
          <BalanceCard status={load.answer.status} pending={load.answer.pending} />
          <RechargeCard status={load.answer.status} onDone={retry} />
          <View style={S.card}>
            <Text style={styles.title}>{t('什么是 Gas 费包')}</Text>
            <Text style={styles.highlight}>{t('一键充值 · 充值这一步的 gas 平台免费垫付')}</Text>
            <Text style={styles.text}>
              {t(
                '在下方选择网络、币种和金额,点充值即可在钱包内直接发起并签名,平台为这笔充值免费垫付网络手续费。充值后转账或交易时勾选「使用 Gas 代付」,由平台先行垫付各链 gas,再从费包按等值扣除结算,每天前几笔免费。',
              )}
            </Text>
          </View>
          <LedgerCard ledger={load.answer.ledger} onRetry={() => void retry()} />
        </ScrollView>
      )}
    </Screen>
  )
}

/**
 * Only a failed retry and a failed ledger are tolerated. If the status, the pending list or the
 * payment statuses can't be read, the whole load fails and the screen offers a retry.
 */
async function loadGasPack() {
  // Runs first, so that the balance includes what it credits.
  const userId = useSession.getState().user?.id
  // Has to finish before the requests below, because it changes both the balance and the stored
  // list that they read.
  await retryPending(userId).catch(() => false)
  const [status, ledger, pending, statuses] = await Promise.all([
    Gas.status(),
    Gas.ledger().catch(() => null), // the screen works without it
    loadPending(),
    paymentStatuses(userId),
  ])
  // A payment that failed will not be credited. Showing it would keep isWaiting true and the
  // polling running. A hash without a status still counts as waiting. This only hides entries and
  // leaves the stored list as it is.
  const isShown = (credit: PendingCredit) =>
    isCreditOf(credit, userId) && statuses.get(credit.txHash) !== 'failed'
  return { status, ledger, pending: pending.filter(isShown) }
}

/**
 * A pending entry without a stored sum is named by its chain, or by the chain's key if the
 * catalogue doesn't know it.
 */
function BalanceCard(props: { status: GasStatus; pending: PendingCredit[] }) {
  const t = useT()
  const { status, pending } = props
  // freeLeft can be 0, which must still show the count. That is why the text below checks its type
  // and not its truth.
  const { balanceUsd, balanceStableUsd, balanceKvxUsd, enabled, freeLeft } = status
  // Compares with undefined so that an empty bucket still appears. One known bucket is enough to
  // show both.
  const hasBuckets = balanceStableUsd !== undefined || balanceKvxUsd !== undefined
  return (
    <View style={S.card}>
      <Text style={S.label}>{t('费包余额')}</Text>
      <OneLine adjustsFontSizeToFit style={S.balanceAmount} testID="gas-balance">
        {formatDollars(balanceUsd)}
      </OneLine>
      {pending.map(({ txHash, chain, sum }) => (
        <Text key={txHash} style={styles.pending}>
          {fmtT(t('{sum} 已付出,正在等待入账'), { sum: sum ?? getChain(chain)?.name ?? chain })}
        </Text>
      ))}
      {hasBuckets && (
        <View style={{ flexDirection: 'row', gap: 10, marginTop: 12 }}>
          <Bucket label={t('稳定币桶')}>{formatDollars(balanceStableUsd)}</Bucket>
          <Bucket label={t('KVX 桶')}>{formatDollars(balanceKvxUsd)}</Bucket>
        </View>
      )}
      <Text style={[styles.text, { marginTop: 12 }]}>
        {enabled && typeof freeLeft === 'number'
          ? fmtT(t('今日还剩 {n} / {total} 笔免费代付'), {
              n: freeLeft,
              total: status.dailyFreeCount ?? '',
            })
          : t('Gas 代付功能即将开放')}
      </Text>
    </View>
  )
}

/**
 * Both buckets have flex: 1, so they share the row equally whatever the length of their figures.
 */
function Bucket({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View style={styles.bucket}>
      <Text style={S.small}>{label}</Text>
      <Text style={S.name}>{children}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  title: { ...S.heading, marginBottom: 8 },
  pending: { marginTop: 8, fontSize: 14, lineHeight: 20, color: color.text },
  highlight: { marginBottom: 8, fontFamily: ff.bodySemi, color: color.blueInk },
  text: { fontSize: 13, lineHeight: 20, color: color.muted },
  bucket: {
    flex: 1,
    gap: 4,
    padding: 12,
    borderRadius: theme.radius.md,
    backgroundColor: color.surface2,
  },
})
