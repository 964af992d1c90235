/*
 * Shows a signing request with its outcome, fee, facts and risks, and collects the user's answer.
 * The fee, sponsorship and simulation arrive as promises, so the sheet can appear before they are
 * settled. Their results then change the sheet: simulated risks join those of the request, and a
 * fee that nobody can pay blocks confirming. The buttons, closing the sheet and leaving through
 * the fee notice all end in `onAnswer`.
 */
import { useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { usePreloadSigning } from '../../account/keys/usePreloadSigning'
import type { GasQuote } from '../../api/wallet'
import { useT } from '../../i18n/i18n'
import { Risks } from '../../ui/Risks'
import { CollapsedRow } from '../../ui/rows'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import { answerOf, useLoad } from '../../ui/useLoad'
import { FeeCoinNotice } from '../../wallet/fees/FeeCoinNotice'
import { feeHelp } from '../../wallet/fees/feeHelp'
import { findNetwork } from '../../wallet/pickers/customNetworks'
import { sponsorshipHint } from '../../wallet/send/rules/sponsorship'
import { AiIntentBanner } from './AiIntentBanner'
import { AnswerButtons } from './AnswerButtons'
import { DetailRow } from './DetailRow'
import { OutcomeCard } from './OutcomeCard'
import { outcomeOf } from './outcome'
import { mostSevereFirst, RISK, warningsNeedAck } from './riskWarnings'
import { SiteSheet } from './SiteSheet'
import type { OpenRequest } from './signingQueue'
import type { Row, ShownTransaction } from './signRequest'
import type { TxFee } from './txFee'

type Props = {
  /**
   * The status `signing` puts the answer buttons into their busy state.
   */
  open: Pick<OpenRequest, 'request' | 'host' | 'status'>
  onAnswer(agreed: boolean): void
}

/** The confirmation sheet for signatures and transactions. */
export function ConfirmSheet({ open, onAnswer }: Props) {
  const t = useT()
  const [hasRead, setHasRead] = useState(false)
  const { request, host, status } = open
  const { title, headline, rows, details = [], transaction, vxIntent } = request
  const outcome = useOutcome(transaction)
  const help = useFeeHelp(transaction)
  // `help` is also undefined while it loads, so a pending answer doesn't block confirming by
  // itself. Only the definite result `nobody` does.
  const lacksFee = transaction && help?.payer === 'nobody'
  // Hooks must run on each render in the same order, so this one is also called for plain
  // messages, with undefined as the chain.
  usePreloadSigning(transaction?.chain)
  // Worked out on each render, because the simulation may add risks after the sheet has opened.
  // The headline's colour and the need for a tick then follow.
  const risks = mostSevereFirst([...(request.risks ?? []), ...(outcome?.risks ?? [])])
  // Judged by the full list and not by the displayed one, so leaving out a duplicate warning below
  // can't remove the need for a tick.
  const needsTick = warningsNeedAck(risks)
  // The address row already marks an unknown spender in red.
  const displayedRisks = risks.filter((risk) => risk !== RISK.unknownSpender || risks.length === 1)

  const footnote = (
    <Text style={styles.note}>
      {t('确认后需 Face ID。请看清来源 dApp 与上述内容,授权/签名可能转移你的资产。')}
    </Text>
  )

  // Confirming stays disabled while a transaction has no outcome, while nobody can pay its fee, or
  // while a required tick is missing. Plain messages are only held up by the tick. The tick isn't
  // offered when the fee is lacking, since it couldn't enable the button. The notice, risks and
  // buttons sit outside the scroll area, so they don't scroll away with long details.
  return (
    <SiteSheet
      host={host}
      title={title}
      source={(name) => `${t('来源')} ${name || t('未知网站')}`}
      onClose={() => onAnswer(false)}
    >
      <ScrollView style={{ flexShrink: 1 }} testID="request-details">
        {!!headline && (
          <Text style={[styles.headline, { color: risks.length ? tc.sell : tc.text }]}>
            {headline}
          </Text>
        )}
        {transaction && (
          <OutcomeCard chain={transaction.chain} outcome={outcome} isRisky={needsTick} />
        )}
        {vxIntent?.source === 'vexley-ai' && <AiIntentBanner intent={vxIntent} />}
        {transaction && (
          <DetailRow k={t('网络')} v={findNetwork(transaction.chain)?.name ?? transaction.chain} />
        )}
        {transaction?.fee && <FeeRow fee={transaction.fee} sponsorship={transaction.sponsorship} />}
        <Facts rows={rows} />
        {details.length > 0 ? (
          <CollapsedRow title={t('详情')}>
            <View>
              <Facts rows={details} />
              {footnote}
            </View>
          </CollapsedRow>
        ) : (
          footnote
        )}
      </ScrollView>
      {lacksFee && (
        <View style={{ marginTop: 12 }}>
          <FeeCoinNotice chain={transaction.chain} {...help} onLeave={() => onAnswer(false)} />
        </View>
      )}
      <Risks
        texts={displayedRisks}
        tone={needsTick ? 'danger' : 'note'}
        tick={
          needsTick && !lacksFee
            ? { label: t('我已看清上面的风险,确认要签名'), on: hasRead, onToggle: setHasRead }
            : undefined
        }
      />
      <AnswerButtons
        yes={t('确认')}
        no={t('取消')}
        busy={status === 'signing'}
        disabled={(transaction && !outcome) || lacksFee || (needsTick && !hasRead)}
        onAnswer={onAnswer}
      />
    </SiteSheet>
  )
}

const Facts = ({ rows }: { rows: Row[] }) =>
  rows.map((row, index) => (
    // The index is a stable key, because rows never move, and two may be equal.
    <DetailRow key={`${index} ${row.k}`} {...row} />
  ))

/**
 * A sponsorship that resolves to null means that there is no quote, which is also the default.
 */
type FeeProps = { fee: Promise<TxFee>; sponsorship?: Promise<GasQuote | null> }

function FeeRow({ fee, sponsorship = Promise.resolve(null) }: FeeProps) {
  const t = useT()
  const estimate = answerOf(useLoad('fee', () => fee).load)
  const quote = answerOf(useLoad('sponsorship', () => sponsorship).load) ?? null
  const isFree = quote?.ok && quote.mode === 'free'
  // A free quote wins over the estimate, and an estimate without a text reads as unavailable. The
  // row doesn't use this text while the estimate is undefined, so it shows the progress text even
  // if a free quote has already arrived.
  const text = isFree ? t('免费', '网络费免费') : (estimate?.text ?? t('暂时无法估算'))
  return (
    <DetailRow
      k={t('网络费用')}
      v={estimate === undefined ? t('正在估算…') : text}
      tag={sponsorshipHint({ enabled: true }, quote, false, t) ?? undefined}
    />
  )
}

/** Says who pays the fee if the wallet can't. Undefined if nobody has to. */
function useFeeHelp(transaction: ShownTransaction | undefined) {
  const { load } = useLoad(transaction?.fee ? 'help' : null, async () => {
    // Awaited first, so that without a fee the sponsorship isn't waited for.
    const fee = await transaction?.fee
    if (!transaction || !fee || (await transaction.sponsorship)) return undefined
    // Balances on custom networks are unknown.
    if (findNetwork(transaction.chain)?.custom) return undefined
    // If the resulting `payer` is `nobody`, the sheet shows the fee notice and disables
    // confirming.
    return feeHelp(transaction.chain, Number(fee.coins))
  })
  return answerOf(load)
}

/** Undefined while the transaction is being simulated. */
function useOutcome(transaction: ShownTransaction | undefined) {
  const t = useT()
  // The simulation is awaited inside the loader, so the outcome and its risks appear together.
  // `outcomeOf` also gets the transaction itself to judge the result against.
  const { load } = useLoad(transaction ? 'outcome' : null, async () =>
    transaction ? outcomeOf(transaction.chain, await transaction.simulation, t, transaction) : null,
  )
  // Turns the null of a plain message into undefined. The sheet therefore checks `transaction` as
  // well, to tell a message from a simulation that is still running.
  return answerOf(load) ?? undefined
}

const styles = StyleSheet.create({
  headline: {
    marginVertical: 12,
    fontSize: 22,
    lineHeight: 30,
    fontWeight: '800',
    textAlign: 'center',
  },
  note: { marginTop: 12, fontSize: 12, lineHeight: 18, color: tc.sub },
})
