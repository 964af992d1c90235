import { type Foreseen, UNFORESEEN } from '../../../workers/chains/foreseen'
import { Tokens } from '../../api/wallet'
import { getChain } from '../../chains/catalogue'
import { recognizableAddress } from '../../format/shortAddress'
import { readFacts } from '../../wallet/addToken/tokenDetails'
import { formatUnits, tinyAware } from './figures'
import { type Row, riskRow, type SignRequest } from './signRequest'

const unforeseen: Foreseen = { changes: [], recipients: [], risks: [UNFORESEEN] }

type Sheet = Pick<SignRequest, 'rows' | 'danger' | 'needAck' | 'kind' | 'failure'>

type ReadyMade = {
  chain: 'SOL' | 'SUI'
  isSent: boolean
  /** A Chinese source text. */
  note: string
  /** Null when nobody can tell. */
  foreseen: Foreseen | null
  t(text: string): string
}

async function nameOf(chain: string, token?: string): Promise<string> {
  if (!token) return getChain(chain)?.native ?? chain
  const facts = await Tokens.resolve(chain, token).then(readFacts, () => null)
  return facts?.symbol || recognizableAddress(token)
}

/** The sheet of a transaction that a page hands over ready-made. */
export async function readyMade({ chain, isSent, note, foreseen, t }: ReadyMade): Promise<Sheet> {
  const { changes, recipients, risks } = foreseen ?? unforeseen
  // In an exchange, too, somebody gets what the wallet gives: that is no payment to check.
  const isPayment = changes.every(({ units }) => units.startsWith('-'))
  const moves = changes.map(async ({ token, units, decimals }): Promise<Row> => {
    const isLoss = units.startsWith('-')
    const size = BigInt(units.replace('-', ''))
    const amount = `${tinyAware(size, formatUnits(size, decimals ?? 0))} ${await nameOf(chain, token)}`
    return isLoss
      ? { k: t('支出'), v: `-${amount}`, warn: true }
      : { k: t('收到'), v: `+${amount}` }
  })
  return {
    rows: [
      ...risks.map((text) => riskRow(text, t)),
      ...(await Promise.all(moves)),
      ...(isPayment ? recipients : []).map((address) => ({ k: t('收款地址'), v: address })),
      { k: t('网络'), v: getChain(chain)?.name ?? chain },
      { k: t('操作'), v: t(isSent ? '签名并广播交易' : '签名交易(不广播)'), warn: true },
      { k: t('说明'), v: t(note), warn: true, isSentence: true },
    ],
    // A trial run tells what happens now; sent later, or to a program that lies, it may take more.
    danger: true,
    needAck: true,
    kind: 'contract',
    failure: '用户拒绝',
  }
}
