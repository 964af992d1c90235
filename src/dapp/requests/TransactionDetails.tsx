/*
 * Lists what a transaction does, from its effect on balances down to the raw call data. The
 * simulation, the fee and the sponsorship quote load independently, so rows fill in as each answer
 * arrives, while the decoded view is there from the start. The simulated changes go to a card at
 * the top, which combines them with the amount decoded from the call data. A predicted failure,
 * from the simulation or the fee, becomes a warning below that card.
 */
import { useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { UNFORESEEN } from '../../../workers/chains/foreseen'
import { useSession } from '../../account/session'
import { dispSym, getChain, pickColor } from '../../chains/catalogue'
import { logoUrl, tokenLogoByContract } from '../../chains/logos'
import { Fallback } from '../../chains/logos/ChainLogo'
import { LogoImage } from '../../chains/logos/LogoImage'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { TR, useTradeColors } from '../../ui/tradePalette'
import { answerOf, useLoad } from '../../ui/useLoad'
import { sponsorshipHint } from '../../wallet/send/rules/sponsorship'
import { type BalanceChange, simulateBalanceChanges } from '../../wallet/simulateBalanceChanges'
import { DetailRow } from './DetailRow'
import type { EvmTxView } from './evmTransaction'
import { showsDecoded } from './showsDecoded'
import type { ShownTransaction } from './signRequest'
import { callOf } from './txFee'

/** Everything about a transaction, most important first. */
export function TransactionDetails({ transaction }: { transaction: ShownTransaction }) {
  const { view } = transaction
  const t = useT()
  const tc = useTradeColors()
  // The wallet is found by the sender of the transaction, not by which one is selected now. Both
  // sides are lowercased, because the same EVM address can be written with different capitals.
  const wallet = useSession(({ wallets }) =>
    wallets.find(({ addresses }) => addresses?.EVM?.toLowerCase() === view.from.toLowerCase()),
  )
  const [showsAll, setShowsAll] = useState(false)
  // One sheet shows one transaction. Undefined is on its way, null is what nobody knows.
  const outcome = answerOf(
    useLoad('changes', () => simulateBalanceChanges(view.chain, callOf(view))).load,
  )
  const fee = answerOf(useLoad('fee', () => transaction.fee).load)
  // A quote that is still loading and one that nobody has both become null here.
  const quote = answerOf(useLoad('sponsorship', () => transaction.sponsorship).load) ?? null
  // Any one of three signs is enough: a failed simulation, a failed estimate, or an estimate that
  // itself predicts failure. Answers that are pending or unknown do not raise the warning.
  const willFail = outcome === 'fails' || fee === 'fails' || !!fee?.willFail
  const { chain, from, tx, risks, coinsAlong, counterparty, actionName } = view
  // An empty label also falls back to the default name, as does a sender that matches no wallet.
  const walletName = wallet?.label || 'My Wallet'
  // Data of up to 80 characters appear whole. Longer data are cut to 79 characters plus an
  // ellipsis: 200 characters become 80, and the button to expand them appears.
  const isLong = tx.data.length > 80
  // If the counterparty is the sender itself, its row carries the wallet's name too, so that the
  // user recognizes the address.
  const isOwn = counterparty.addr.toLowerCase() === from.toLowerCase()

  // A failed simulation reaches the card as null, so the card keeps the decoded amount and stops
  // its spinner. The warning about unforeseen effects needs a null outcome, no decoded amount, a
  // recipient and call data; a plain transfer of coins does not trigger it. The fee row goes away
  // only if the estimate is 'fails', and stays if the estimate has a text but predicts failure.
  return (
    <>
      <Effect view={view} changes={outcome === 'fails' ? null : outcome} />
      {willFail && (
        <DetailRow
          label={t('风险')}
          value={t('这笔交易预计会失败,不会有任何效果')}
          form="sentence"
          warn
        />
      )}
      {outcome === null && view.amountKind === 'none' && !!tx.to && tx.data !== '0x' && (
        <DetailRow label={t('风险')} value={t(UNFORESEEN)} form="sentence" warn />
      )}
      {risks.map((risk) => (
        <DetailRow key={risk} label={t('风险')} value={t(risk)} form="sentence" warn />
      ))}
      {coinsAlong && <DetailRow label={t('支付')} value={coinsAlong} warn />}
      <DetailRow label={t('网络')} value={getChain(chain)?.name ?? chain} />
      {fee !== 'fails' && (
        <DetailRow
          label={t('网络费用')}
          value={fee === undefined ? t('正在估算…') : (fee?.text ?? t('暂时无法估算'))}
          tag={sponsorshipHint({ enabled: true }, quote, false, t) ?? undefined}
        />
      )}
      <DetailRow label={t('使用的钱包')} value={from} form="address" tag={walletName} />
      {!!counterparty.addr && (
        <DetailRow
          label={counterparty.label}
          value={counterparty.addr}
          form="address"
          tag={isOwn ? walletName : undefined}
        />
      )}
      {actionName && <DetailRow label={t('操作')} value={actionName} />}
      {tx.data !== '0x' && (
        <DetailRow
          label={t('原始数据')}
          form="data"
          value={showsAll || !isLong ? tx.data : `${tx.data.slice(0, 79)}…`}
          action={
            isLong && (
              <Pressable role="button" hitSlop={10} onPress={() => setShowsAll(!showsAll)}>
                <Text style={{ fontSize: 13, fontWeight: '700', color: tc.link }}>
                  {t(showsAll ? '收起' : '展开')}
                </Text>
              </Pressable>
            )
          }
        />
      )}
    </>
  )
}

/**
 * The states of changes differ: undefined means that the simulation is running, null that it gave
 * no result, and an empty list that it found no change.
 */
type EffectProps = { view: EvmTxView; changes: BalanceChange[] | null | undefined }

/** What the wallet gives and gets: as simulated, and as the call data say where that is more. */
function Effect({ view, changes }: EffectProps) {
  const t = useT()
  const tc = useTradeColors()
  const { amountKind, amountText, tokenSymbol = '', tokenAddr, chain } = view
  const isRisky = view.risks.length > 0
  const isChecking = changes === undefined
  // The decoded amount is dropped only if the simulation found changes and showsDecoded() says
  // that they cover it. With a pending, missing or empty simulation it stays, because nothing else
  // would show the amount.
  const isDecoded =
    amountKind !== 'none' && !!amountText && !(changes?.length && showsDecoded(view, changes))
  // Without an amount, a running check or changes, the card would be an empty box.
  if (!isDecoded && !isChecking && !changes?.length) return null

  // The entry for none only completes the table, because a decoded amount is never shown for that
  // kind.
  const labels = { none: '', approve: '授权额度', pay: '支付', spend: '花费' }
  // Looked up by the direction of each change. Outgoing amounts are always red here, while
  // approvals turn red only if the transaction is itself an approval and has risks.
  const looks = {
    in: { label: t('收到'), sign: '+', color: tc.buy },
    out: { label: t('支出'), sign: '-', color: tc.sell },
    approve: {
      label: t('授权额度'),
      sign: '',
      color: view.isApprove && isRisky ? tc.sell : tc.text,
    },
  }
  // Splitting the list puts approvals after all movements of coins, and keeps the order within
  // both groups.
  const moves = changes?.filter(({ dir }) => dir !== 'approve') ?? []
  const approvals = changes?.filter(({ dir }) => dir === 'approve') ?? []
  return (
    <View style={[styles.card, { backgroundColor: tc.card }]}>
      {isDecoded && (
        <View style={styles.line} testID="request-amount">
          <TokenPicture chain={chain} contract={tokenAddr} symbol={tokenSymbol} size={48} />
          <View style={{ flex: 1 }}>
            <Text style={{ fontSize: 13, color: tc.sub }}>{t(labels[amountKind])}</Text>
            <Text style={[styles.amount, { color: isRisky ? tc.sell : tc.text }]}>
              {`${amountKind === 'approve' ? '' : '-'}${amountText} ${dispSym(tokenSymbol)}`}
            </Text>
          </View>
        </View>
      )}
      {isChecking && (
        <View style={styles.line}>
          <ActivityIndicator color={tc.link} />
          <Text style={{ flex: 1, fontSize: 14, color: tc.sub }}>
            {t('正在模拟交易,核对金额…')}
          </Text>
        </View>
      )}
      {!!changes?.length && (
        <View style={{ gap: 10 }} testID="balance-changes">
          <Text style={{ fontSize: 13, color: tc.sub }}>{t('余额变化')}</Text>
          {[...moves, ...approvals].map((change, index) => {
            const { label, sign, color } = looks[change.dir]
            // The chain comes from the change itself, not from the transaction, so the picture
            // belongs to the token that moved.
            const { chainKey, contract, symbol, amount } = change
            // The index keeps keys unique if a symbol occurs twice: two changes of ABC get "0 ABC"
            // and "1 ABC".
            return (
              <View key={`${index} ${symbol}`} style={styles.line}>
                <TokenPicture chain={chainKey} contract={contract} symbol={symbol} size={34} />
                <Text style={{ fontSize: 14, color: tc.sub }}>{label}</Text>
                <Text
                  style={[styles.change, { color }]}
                >{`${sign}${amount} ${dispSym(symbol)}`}</Text>
              </View>
            )
          })}
        </View>
      )}
    </View>
  )
}

type Picture = { chain: string; contract?: string; symbol: string; size: number }

/** A token's picture by its contract alone: anybody can name a token after another. */
function TokenPicture({ chain, contract, symbol, size }: Picture) {
  // The symbol counts only if there is no contract. Otherwise a token could borrow the picture of
  // another by taking its name.
  const source = contract ? tokenLogoByContract(chain, contract) : logoUrl(symbol)
  return (
    <LogoImage candidates={[source]} size={size}>
      <Fallback text={symbol[0] ?? '?'} color={pickColor(symbol)} size={size} />
    </LogoImage>
  )
}

/**
 * The automatic start margin moves each changed amount to the end of its row, whatever the width
 * of the label.
 */
const styles = StyleSheet.create({
  card: { gap: 10, marginBottom: 4, padding: 14, borderRadius: TR.radius.card },
  line: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  change: {
    flexShrink: 1,
    minWidth: 0, // a long amount breaks instead of running out of sight
    marginStart: 'auto',
    fontSize: 16,
    lineHeight: 22,
    fontWeight: '700',
  },
  amount: { fontSize: 22, lineHeight: 29, fontWeight: '800' },
})
