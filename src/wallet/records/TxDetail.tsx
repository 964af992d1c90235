/*
 * Shows the outcome and the details of one transaction. The route passes a record that may be
 * partial; `useWholeTx` completes it, and the status, the progress of a bridge and the paid fee
 * are looked up from the result. `bridgeView` or `statusView` turns these into the icon, headline
 * and sentence on top. `rowsOf` then lists the record's details and repeats that headline as the
 * status, so both places agree.
 */
import { ActivityIndicator, Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { dispSym, getChain } from '../../chains/catalogue'
import { isGenuine } from '../../chains/isGenuine'
import { normalAddress } from '../../chains/tokenKeys'
import { formatCost } from '../../format/amounts'
import { formatCostDollars } from '../../format/figures'
import { shortAddress } from '../../format/shortAddress'
import { formatDateTime } from '../../format/times'
import { fmtT, isChinese, translated, useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { useStack } from '../../navigation/useStack'
import { DAY } from '../../platform/durations'
import { openUrl } from '../../platform/links'
import {
  type BridgeOutcome,
  bridgeTitle,
  explainOutcome,
  isDelivered,
  type Progress,
  STARTED,
  SUBSTATUS_TEXTS,
} from '../../trade/bridge/progress'
import { useProgress } from '../../trade/bridge/useProgress'
import { copyText } from '../../ui/copyText'
import { Screen } from '../../ui/headers'
import { Icon } from '../../ui/Icon'
import { LinkButton } from '../../ui/LinkButton'
import { OneLine, Text } from '../../ui/Text'
import { disc, inRow } from '../../ui/theme'
import { toast } from '../../ui/toast'
import { tc } from '../../ui/tradePalette'
import { answerOf, useLoad } from '../../ui/useLoad'
import { useNow } from '../../ui/useNow'
import { GradientButton, st, ZelvCard } from '../../ui/walletKit'
import { DEFAULT_CLIENT_CONFIG, knownSpenderName, useClientConfig } from '../config/clientConfig'
import type { TrustedAddress } from '../contacts/trustedAddresses'
import { useTrustedAddresses } from '../contacts/useKnownName'
import { paidFee } from '../fees/paidFee'
import { allowanceText, plainAmount, txFacts } from './txFacts'
import type { TxRecord } from './txRecords'
import { type TxStatus, useTxStatus } from './useTxStatus'
import { useWholeTx } from './useWholeTx'

/**
 * Labels stay in Chinese until `TxDetail` translates them on rendering, whereas a `value` is shown
 * as it is and has to arrive translated. A row with `onPress` becomes a button.
 */
type Row = {
  key: string
  label: string
  value: string
  color?: string
  strong?: boolean
  onPress?: () => void
}

/** Shows the status and details of one transaction. */
export function TxDetail() {
  const t = useT()
  const navigation = useStack()
  // Any field can be missing, and without a passed transaction the record is empty. The code below
  // therefore works with defaults instead of relying on a hash or a chain.
  const passed: Partial<TxRecord> = useParams('TxDetail')?.tx ?? {}
  const tx = useWholeTx(passed)
  const status = useTxStatus(tx)
  const trusted = useTrustedAddresses(tx.to ?? '')
  const { chain = '', hash } = tx
  // The payment of a bridge is confirmed before the bought coins arrive.
  const isBridge = txFacts(tx).category === 'bridge'
  // Hooks can't be called conditionally, so other transactions call it too, but without a hash to
  // ask about.
  const { progress, outcome } = useProgress(isBridge ? { fromChain: chain, txHash: hash } : {})
  // The swap service may not know an older bridge, which then counts as running forever.
  const isRecent = useNow() - (tx.ts ?? 0) < DAY
  // Whether the swap service's answer is used. `STARTED` counts as no answer, and a missing time
  // counts as old. A bridge from three days ago keeps its own view if it is 'done' or 'failed',
  // but falls back to the plain status if it is still 'running'.
  const isKnown = progress !== STARTED && (isRecent || outcome !== 'running')
  // The swap service has a say only once the payment itself is confirmed on the chain.
  const view =
    isKnown && status.status === 'confirmed'
      ? bridgeView(tx, progress, outcome)
      : statusView(tx, status)
  // The history contains the quoted amount.
  const shownTx = isKnown && !isDelivered(progress) ? { ...tx, toSymbol: undefined } : tx
  // 'refused' is left out, so no fee is looked up for such a transaction.
  const isFinal = status.status === 'confirmed' || status.status === 'failed'
  // A null key means that nothing is loaded. A fee is looked up only for a sent transaction that
  // is final and has no `feeCharge`, because `rowsOf` prefers that one.
  const { load } = useLoad(
    hash && isFinal && tx.direction === 'out' && tx.feeCharge === undefined
      ? `${chain} ${hash}`
      : null,
    () => paidFee(chain, hash ?? ''),
  )
  // `rowsOf` tells three cases apart: null after a failed load is shown as '--', undefined as '…',
  // and a number as the fee.
  const fee = load.status === 'failed' ? null : answerOf(load)
  // The transaction may belong to another wallet than the active one, which is then switched
  // before the history opens. A record without a `walletId` leaves the wallet alone.
  const openHistory = async () => {
    const { wallet, switchWallet } = useSession.getState()
    if (tx.walletId !== undefined && tx.walletId !== wallet?.id) {
      // Awaited, because the store is read again for the message: `wallet` still holds the one
      // from before the switch.
      await switchWallet(tx.walletId)
      // The next payments use this wallet as well.
      const active = useSession.getState().wallet
      if (active) toast(fmtT(t('已切换到 {wallet}'), { wallet: active.label }))
    }
    navigation.navigate('History')
  }
  const explorers = useClientConfig(({ cfg }) => cfg.explorers)
  // A chain that the loaded configuration lacks uses the default explorer. If that is missing too,
  // the link is not shown.
  const explorer = explorers[chain] ?? DEFAULT_CLIENT_CONFIG.explorers[chain]

  return (
    <Screen title={t('交易详情')} style={st.screen}>
      <ScrollView contentContainerStyle={{ padding: 16 }}>
        <View style={styles.hero} testID={`tx-${status.status}`}>
          <View style={[styles.badge, { backgroundColor: view.tint }]}>
            {view.icon ? (
              <Icon name={view.icon} size={34} color={view.color} strokeWidth={3} />
            ) : (
              <ActivityIndicator size="large" color={view.color} />
            )}
          </View>
          <Text style={[styles.headline, { color: view.color }]}>{view.headline}</Text>
          <Text style={styles.sentence}>{view.sentence}</Text>
        </View>
        <ZelvCard>
          {rowsOf(shownTx, status, view, fee).map((row) => (
            <Pressable
              key={row.key}
              style={styles.row}
              disabled={!row.onPress}
              role={row.onPress && 'button'}
              onPress={row.onPress}
            >
              <Text style={{ fontSize: 14, color: tc.sub }}>{row.label && t(row.label)}</Text>
              <OneLine
                adjustsFontSizeToFit
                style={[
                  styles.value,
                  { color: row.color ?? tc.text },
                  row.strong && { fontSize: 16, fontWeight: '800' },
                ]}
              >
                {row.value}
              </OneLine>
            </Pressable>
          ))}
        </ZelvCard>
        {explorer && hash && (
          <LinkButton
            icon="external-link"
            label={t('在区块浏览器查看')}
            onPress={() => openUrl(explorer + encodeURIComponent(hash)).catch(() => {})} // no browser is installed
          />
        )}
        <LinkButton label={t('在交易记录查看')} onPress={() => void openHistory()} />
        {canSaveRecipient(tx, trusted) && (
          <LinkButton
            label={t('存为联系人')}
            onPress={() =>
              navigation.navigate('Contacts', {
                address: tx.to ?? '',
                family: getChain(chain)?.family,
              })
            }
          />
        )}
      </ScrollView>
      <GradientButton
        label={t('完成')}
        height={52}
        onPress={navigation.goBack}
        style={{ margin: 16 }}
      />
    </Screen>
  )
}

/**
 * Contract calls don't count, because their `to` is a contract and not somebody to save as a
 * contact.
 */
const isPayment = (tx: Partial<TxRecord>) => tx.direction === 'out' && !txFacts(tx).contractLike

/**
 * Whether to offer saving the recipient. Only recipients that were paid on this phone count:
 * somebody with a stolen session can add fake payments to the history.
 */
const canSaveRecipient = (tx: Partial<TxRecord>, trusted: TrustedAddress[]) =>
  isPayment(tx) && !tx.peerName && trusted.some(([address]) => address === normalAddress(tx.to))

/**
 * Derived from `statusView`, so `bridgeView` has to return the same fields. An `icon` of null
 * shows the spinner instead.
 */
type StatusView = ReturnType<typeof statusView>

/** What became of a bridge, according to the swap service. */
function bridgeView(tx: Partial<TxRecord>, progress: Progress, outcome: BridgeOutcome): StatusView {
  const { symbol: fromSym, toSymbol: toSym } = tx
  const texts = {
    headline: bridgeTitle(translated, outcome, progress, { fromSym, toSym }),
    sentence: translated(explainOutcome(progress) ?? '交易已在链上确认'),
  }
  // The prepared sentence serves bridges that have ended. A running one says what it is waiting
  // for, by its substatus, with '等待到账' if that has no text.
  switch (outcome) {
    case 'done':
      return { ...texts, color: tc.buy, tint: tc.safeBg, icon: 'check' }
    case 'failed':
      return { ...texts, color: tc.sell, tint: tc.sellTint, icon: 'close' }
    default:
      return {
        headline: texts.headline,
        sentence: translated(SUBSTATUS_TEXTS.get(progress.substatus) ?? '等待到账'),
        color: tc.btnBlue,
        tint: tc.chipBg,
        icon: null,
      }
  }
}

/**
 * Describes the status on the chain alone. It also serves bridges that are unconfirmed, have
 * failed, or lack a usable answer from the swap service.
 */
function statusView(tx: Partial<TxRecord>, { status, confirmations }: TxStatus) {
  const { category, contractLike, incoming, amountText } = txFacts(tx)
  if (status === 'failed' || status === 'refused') {
    return {
      headline: translated('转账失败'),
      sentence: translated('交易被网络拒绝,资金未转出'),
      color: tc.sell,
      tint: tc.sellTint,
      icon: 'close' as const,
    }
  }
  if (status === 'confirmed') {
    const address = shortAddress(tx.to ?? '')
    // A pair of a phrase and a name or address. If the second part is empty, the sentence drops
    // both, so that no phrase is left without its object.
    const recipient = incoming
      ? [translated('已到账', '已到账至'), address]
      : [translated('已发送至'), tx.peerName ? translated(tx.peerName) : address]
    // Only incoming money gets a sign here; the rows below also mark outgoing amounts.
    const signedAmount = incoming ? `+${amountText}` : amountText
    const transfer = incoming ? '已收款' : '转账成功'
    // The swap is tested first, so that it keeps its own title even if it counts as contract-like.
    const title = category === 'swap' ? '兑换完成' : contractLike ? '交易成功' : transfer
    return {
      headline: translated(title),
      sentence:
        contractLike || !amountText
          ? translated('交易已在链上确认')
          : [signedAmount, ...(recipient[1] ? recipient : [])].join(' '),
      color: tc.buy,
      tint: tc.safeBg,
      icon: 'check' as const,
    }
  }
  // What is left has neither failed nor been confirmed. With 0 confirmations it is described as
  // broadcast; with 3, the sentence names the 3. Only 'pending' shows the spinner.
  return {
    headline: translated(confirmations > 0 ? '确认中' : '已广播'),
    sentence:
      confirmations > 0
        ? fmtT(translated('已获 {n} 个确认,等待上链'), { n: confirmations })
        : translated('交易已发送到网络,等待打包'),
    color: tc.btnBlue,
    tint: tc.chipBg,
    icon: status === 'pending' ? null : ('check' as const),
  }
}

function rowsOf(
  tx: Partial<TxRecord>,
  { status, confirmations }: TxStatus,
  view: StatusView,
  fee: number | null | undefined,
): Row[] {
  const { category, contractLike, incoming, amountText, changes } = txFacts(tx)
  const rows: Row[] = []
  // Leaves out a row without a value, so callers can pass whatever the record holds. The key is
  // the row's position, since labels can be blank and repeat.
  const add = (label: string, value: string | null | undefined, options?: Partial<Row>) => {
    if (value) rows.push({ key: `${rows.length}`, label, value, ...options })
  }
  const addCopied = (label: string, text = '') =>
    add(label, shortAddress(text), {
      color: tc.btnBlue,
      // Copies the whole text, although the row shows it shortened.
      onPress: () => void copyText(text),
    })
  // With a name, the party takes two rows: the name beside the label, then the address under a
  // blank label. Without one, the label moves to the address.
  const addParty = (label: string, address = '', name: string | null) => {
    add(label, name)
    addCopied(name ? '' : label, address)
  }

  // Only the first change carries the label, so three changes read as one group with two blank
  // labels below it.
  for (const [index, { direction, amount, symbol, contract }] of changes.entries()) {
    const gain = direction === 'in'
    // A change without a contract is never marked as unverified. For the others the symbol alone
    // proves nothing, so the contract is checked with it.
    const isFake = contract && !isGenuine({ chain: tx.chain ?? '', symbol, token: contract })
    const name = isFake ? `${symbol} · ${translated('未验证')}` : symbol
    add(index === 0 ? '余额变动' : '', `${gain ? '+' : '−'}${plainAmount(amount)} ${name}`, {
      strong: true,
      color: gain ? tc.buy : undefined,
    })
  }
  // The record's own amount stands in only if there are no changes; otherwise the same money would
  // be listed twice.
  if (!changes.length && amountText) {
    add('金额', `${incoming ? '+' : '−'}${amountText}`, { strong: true })
  }
  if (category === 'approval') {
    const allowance = allowanceText(tx)
    add('授权代币', tx.approveToken)
    addParty('授权对象', tx.approveSpender, knownSpenderName(tx.approveSpender))
    add('授权额度', allowance && translated(allowance))
  }
  // The Chinese word "收款" can also mean the recipient, its translations can't.
  const recipient = isChinese() ? '收款' : '收款地址'
  // The record's own name for the other side wins. A known contract name is tried only for
  // contract calls, so a plain transfer without a name shows just the address.
  const addPeer = (label: string, address?: string) =>
    addParty(
      label,
      address,
      tx.peerName ? translated(tx.peerName) : contractLike ? knownSpenderName(address) : null,
    )
  // Incoming money shows both the sender and the receiving address; outgoing money shows only the
  // other side.
  if (incoming) {
    addPeer('从', tx.from)
    addCopied(recipient, tx.to)
  } else addPeer(contractLike ? '合约地址' : recipient, tx.to)
  // Tests for false itself, because a record without `verified` says nothing about the token and
  // gets no warning.
  if (tx.verified === false)
    add('合约地址', `${shortAddress(tx.tokenAddress ?? '')} · ${translated('未验证')}`)
  // With a single wallet its name would tell the user nothing.
  if (useSession.getState().wallets.length > 1) add('钱包', tx.walletName)
  add('网络', getChain(tx.chain)?.name ?? tx.chain)
  // A pending transaction with 3 confirmations gets ' (3)' after its headline.
  const count = status === 'pending' && confirmations > 0 ? ` (${confirmations})` : ''
  add('状态', view.headline + count, { color: view.color })
  add('时间', tx.ts ? formatDateTime(new Date(tx.ts)) : null)
  // Compared with undefined because 0 has a meaning of its own: it is shown as free, and any
  // larger charge as taken from the fee package. Only without the field does the network's own fee
  // apply, and then only for a sent transaction with a hash.
  if (tx.feeCharge !== undefined) {
    const { feeCharge } = tx
    add(
      '网络手续费',
      feeCharge
        ? `${translated('从费包扣')} ${formatCostDollars(feeCharge)}`
        : translated('免费', '网络费免费'),
    )
  } else if (tx.direction === 'out' && tx.hash) {
    // Shown before the fee has loaded, so that the rows below don't move.
    const coin = dispSym(getChain(tx.chain)?.native)
    const paid = fee === null ? '--' : fee === undefined ? '…' : `${formatCost(fee)} ${coin}`
    add('网络手续费', paid)
  }
  addCopied('交易哈希', tx.hash)
  return rows
}

/**
 * `flex` gives `value` the width that the label leaves, and `adjustsFontSizeToFit` shrinks long
 * values to it.
 */
const styles = StyleSheet.create({
  hero: { alignItems: 'center', gap: 8, paddingVertical: 24 },
  badge: disc(76),
  headline: { fontSize: 22, fontWeight: '800', marginTop: 6 },
  sentence: { textAlign: 'center', lineHeight: 20, color: tc.sub },
  row: { ...inRow, justifyContent: 'space-between', gap: 20, paddingVertical: 10 },
  value: { flex: 1, textAlign: 'right', fontSize: 14, fontWeight: '600' },
})
