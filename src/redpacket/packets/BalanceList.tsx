/*
 * Shows the estimated total of the red-packet balances, the caller's tabs and the list of coins,
 * and controls the sheet that withdraws one of them. The data lives in the `useRp` store: `load`
 * refreshes it on focus and on pull, and the selectors render the result. A tapped row goes
 * through `open`, which fetches a pending claim if there is one and then sets `withdrawal`, and
 * this makes the sheet visible. A coin in `initialCoin` takes the same path once without a tap,
 * but only after a load has finished.
 */
import { useFocusEffect } from '@react-navigation/native'
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { type RedpacketBalance, type RedpacketClaim, Rp } from '../../api/redpacket'
import { formatDollars } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import type { RouteParams } from '../../navigation/routes'
import { showMessage } from '../../ui/dialogs'
import { EmptyState, ErrorState } from '../../ui/EmptyState'
import { PullToRefresh } from '../../ui/PullToRefresh'
import { Spinner } from '../../ui/ScreenFrame'
import { OneLine, Text } from '../../ui/Text'
import { color, ff } from '../../ui/theme'
import { BalRow, canWithdraw } from './BalRow'
import { ClaimSheet } from './ClaimSheet'
import { rpErrText } from './errorTexts'
import { useRp } from './useRp'

/**
 * One state object, so that the sheet can't get the balance of one coin with the pending claim of
 * another. `resume` is null if the withdrawal starts from scratch.
 */
type Withdrawal = { balance: RedpacketBalance; resume: RedpacketClaim | null }

type Props = {
  /** Shown between the total and the list. */
  tabs: ReactNode
  /** The coin to withdraw when the screen opens. */
  initialCoin?: RouteParams['MyRedpackets']
}

/** Lists the balances that can be withdrawn. */
export function BalanceList({ tabs, initialCoin }: Props) {
  const t = useT()
  const balances = useRp((rp) => rp.balances)
  const total = useRp((rp) => rp.balanceUsd)
  const isPartial = useRp((rp) => rp.balanceUnknown)
  const isLoaded = useRp((rp) => rp.balancesLoaded)
  // A failed reload counts only if there is nothing to show; cached balances stay on screen
  // without an error.
  const isUnknown = useRp((rp) => rp.balancesFailed && rp.balances.length === 0)
  // Whether the total means anything yet. Before the first load, with no balances, the hero shows
  // "--" instead of a zero; an empty list that did load shows the formatted total.
  const isSum = balances.length > 0 || (isLoaded && !isUnknown)
  /** The cached balances don't contain the packet that was just opened. */
  const [isFresh, setFresh] = useState(false)
  const [withdrawal, setWithdrawal] = useState<Withdrawal | null>(null)

  // Reads the actions through `getState`, so the callback has no dependencies and keeps its
  // identity. `isFresh` is set after both requests resolve and stays set while the component is
  // mounted.
  const load = useCallback(async () => {
    const { loadConfig, loadBalances } = useRp.getState()
    await Promise.all([loadConfig(true), loadBalances()])
    setFresh(true)
  }, [])
  // The inner `useCallback` matters: with a new function on each render, the focus effect would
  // run again and reload after each store update. `void` drops the promise, because an effect may
  // return only a cleanup function.
  useFocusEffect(useCallback(() => void load(), [load]))

  // Fetches the pending claim before the sheet appears, so the sheet knows from its first render
  // whether it resumes. If the request fails, the sheet stays closed and a message appears
  // instead.
  const open = useCallback(
    async (balance: RedpacketBalance) => {
      const { openClaim } = balance
      try {
        const resume = openClaim ? (await Rp.claim(openClaim.id)).claim : null
        setWithdrawal({ balance, resume })
      } catch (error) {
        // Don't restart a finished withdrawal: its balance of 0 would look like lost money.
        void showMessage(rpErrText(error, t))
      }
    },
    [t],
  )

  // True once the automatic withdrawal has started, and from the beginning if no coin was passed,
  // which turns the effect below off.
  const begun = useRef(!initialCoin)
  // Undefined while the coin is missing or can't be withdrawn. The effect then waits and looks
  // again when the balances change.
  const balance = balances.find(
    (balance) =>
      balance.chain === initialCoin?.chain &&
      balance.symbol === initialCoin.symbol &&
      canWithdraw(balance),
  )
  // `begun` is set before `open`, because the reload in `close` can deliver a new balance object
  // and run this effect again; without the mark the sheet would reopen. An attempt that fails
  // isn't repeated either.
  useEffect(() => {
    if (begun.current || !isFresh || !balance) return
    begun.current = true
    void open(balance)
  }, [balance, isFresh, open])

  // Reloads the balances, because the withdrawal may have changed them while the sheet was open.
  function close() {
    setWithdrawal(null)
    void useRp.getState().loadBalances()
  }

  return (
    <>
      <View style={styles.hero}>
        <Text style={styles.note}>{t('待提取(估值)')}</Text>
        <OneLine fit={0.5} style={styles.total}>
          {isSum ? `${formatDollars(total)}${isPartial ? '+' : ''}` : '--'}
        </OneLine>
        {isPartial && <Text style={styles.note}>{t('部分币种暂无价格,未计入估值')}</Text>}
      </View>
      {tabs}
      {balances.length === 0 && !isLoaded ? (
        <Spinner style={{ paddingTop: 40 }} />
      ) : (
        <ScrollView
          contentContainerStyle={{ padding: 16, paddingBottom: 40 }}
          refreshControl={<PullToRefresh reload={load} />}
        >
          {isUnknown && <ErrorState onRetry={load} />}
          {balances.length === 0 && !isUnknown && (
            <EmptyState icon="packet" text={t('还没有可提取的红包。去群里抢一个吧')} />
          )}
          {balances.map((balance) => (
            <BalRow key={balance.tokenId} b={balance} onOpen={open} />
          ))}
        </ScrollView>
      )}
      <ClaimSheet
        visible={!!withdrawal}
        item={withdrawal?.balance ?? null}
        resume={withdrawal?.resume ?? null}
        onClose={close}
      />
    </>
  )
}

const styles = StyleSheet.create({
  hero: { alignItems: 'center', gap: 4, paddingHorizontal: 16, paddingTop: 10, paddingBottom: 16 },
  note: { fontSize: 13, color: color.muted, textAlign: 'center' },
  total: { fontFamily: ff.display, fontSize: 34, color: color.text, maxWidth: '100%' },
})
