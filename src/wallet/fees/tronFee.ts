import { nodes } from '../../platform/settings'
import { fetchJson } from '../fetchJson'
import { type FeeEstimate, type FeeSubject, READ_TIMEOUT_MS, tryRead } from './readings'

const USDT = 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t'
const SUN_PER_BYTE = 1000
const ACTIVATION_TRX = 1

/** Empty for an address that was never activated. */
type Account = { trc20?: Record<string, string>[] }[]

export async function estimateTrxFee(
  isNative: boolean,
  { to, contract = USDT }: FeeSubject,
): Promise<FeeEstimate> {
  const account = to ? readAccount(to) : undefined
  const bytes = isNative ? 270 : 345
  let trx = (bytes * (await sunPerByte())) / 1e6

  if (isNative) {
    const recipient = await account
    if (recipient && recipient.length === 0) trx += ACTIVATION_TRX
    return { amount: atLeastOne(trx), symbol: 'TRX', note: '带宽费' }
  }
  const amount = atLeastOne(trx)
  return { amount, symbol: 'TRX', ...energyUse(await account, contract, Boolean(to)) }
}

/** Rounded up to two decimals. */
const atLeastOne = (trx: number) => Math.max(1, Math.ceil(Number((trx * 100).toFixed(6))) / 100)

/** A first transfer of a token to an address takes twice the energy. */
function energyUse(recipient: Account | undefined, contract: string, isKnown: boolean) {
  if (!isKnown) return { energy: 130_000, note: '输入收款地址后精确估算' }
  if (!recipient) return { energy: 130_000, note: '首次转入该地址,能量约翻倍' }
  const tokens = recipient[0]?.trc20 ?? []
  return tokens.some((token) => Object.hasOwn(token, contract))
    ? { energy: 65_000, note: '收款方已有该币,能量较低' }
    : { energy: 130_000, note: '收款方首次收该币,能量约翻倍' }
}

async function readAccount(address: string): Promise<Account | undefined> {
  const answer = await tryRead(get<{ data?: Account }>(`/v1/accounts/${enc(address)}`))
  return Array.isArray(answer?.data) ? answer.data : undefined
}

async function sunPerByte(): Promise<number> {
  const answer = await tryRead(
    get<{ chainParameter?: { key: string; value?: number }[] }>('/wallet/getchainparameters'),
  )
  const price = answer?.chainParameter?.find(({ key }) => key === 'getTransactionFee')?.value
  return price ?? SUN_PER_BYTE
}

const enc = encodeURIComponent

const get = <T>(path: string) => fetchJson<T>(nodes.tron + path, { timeoutMs: READ_TIMEOUT_MS })
