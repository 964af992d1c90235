import type { SignRequest } from './signRequest'

type Sheet = Pick<SignRequest, 'rows' | 'danger' | 'needAck' | 'kind' | 'failure'>

/** The sheet of a transaction that a page hands over ready-made. `note` is a Chinese source text. */
export const readyMade = (
  network: string,
  isSent: boolean,
  note: string,
  t: (text: string) => string,
): Sheet => ({
  rows: [
    { k: t('网络'), v: network },
    { k: t('操作'), v: t(isSent ? '签名并广播交易' : '签名交易(不广播)'), warn: true },
    { k: t('说明'), v: t(note), warn: true, isSentence: true },
  ],
  // Nobody can see what it takes from the wallet, sent at once or later.
  danger: true,
  needAck: true,
  kind: 'contract',
  failure: '用户拒绝',
})
