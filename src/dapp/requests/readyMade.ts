import type { Row } from './signRequest'

/** What stands below the outcome of a transaction that a page hands over ready-made. */
export const readyMadeRows = (
  /** A Chinese source text. */
  note: string,
  isSent: boolean,
  t: (text: string) => string,
): Row[] => [
  { k: t('操作'), v: t(isSent ? '签名并广播交易' : '签名交易(不广播)') },
  { k: t('说明'), v: t(note), form: 'sentence' },
]
