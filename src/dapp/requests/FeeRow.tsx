/*
 * Shows the network fee of a request as one row, built from two promises that load separately: the
 * fee estimate and an optional sponsorship quote.
 */
import type { GasQuote } from '../../api/wallet'
import { useT } from '../../i18n/i18n'
import { answerOf, useLoad } from '../../ui/useLoad'
import { sponsorshipHint } from '../../wallet/send/rules/sponsorship'
import { DetailRow } from './DetailRow'
import type { TxFee } from './txFee'

type Props = { fee: Promise<TxFee>; sponsorship?: Promise<GasQuote | null> }

export function FeeRow({ fee, sponsorship = Promise.resolve(null) }: Props) {
  const t = useT()
  const estimate = answerOf(useLoad('fee', () => fee).load)
  const quote = answerOf(useLoad('sponsorship', () => sponsorship).load) ?? null
  const isFree = quote?.ok && quote.mode === 'free'
  // A free quote turns the amount into 0, but only once the estimate is there. Until then the row
  // says that it is estimating.
  const text = isFree ? '0' : (estimate?.text ?? t('暂时无法估算'))
  return (
    <DetailRow
      k={t('网络费用')}
      v={estimate === undefined ? t('正在估算…') : text}
      tag={sponsorshipHint({ enabled: true }, quote, false, t) ?? undefined}
    />
  )
}
