import { USDT_TRON } from '../../chains/stablecoins'
import { nodes } from '../../platform/settings'
import { fetchTronResources } from '../balances/tronResources'
import { fetchJson } from '../fetchJson'
import { type FeeEstimate, type FeeSubject, READ_TIMEOUT_MS, tryRead } from './readings'

/** Defaults if no node answers, in sun per byte and per unit of energy. */
const USUAL_PRICES = { getTransactionFee: 1000, getEnergyFee: 100 }
const ACTIVATION_TRX = 1

/** Empty for an address that was never activated. */
type Account = { trc20?: Record<string, string>[] }[]

export async function estimateTrxFee(
  isNative: boolean,
  { from, to, contract = USDT_TRON }: FeeSubject,
): Promise<FeeEstimate> {
  const account = to ? readAccount(to) : undefined
  const resources = from && !isNative ? fetchTronResources(from) : null
  const bytes = isNative ? 270 : 345
  const price = await readPrices()
  let trx = (bytes * price('getTransactionFee')) / 1e6

  if (isNative) {
    const recipient = await account
    if (recipient && recipient.length === 0) trx += ACTIVATION_TRX
    return { amount: atLeastOne(trx), symbol: 'TRX', note: '带宽费' }
  }
  const use = energyUse(await account, contract, Boolean(to))
  // The sender pays for missing energy, which costs far more than the bytes.
  const missing = Math.max(0, use.energy - ((await resources)?.energy.avail ?? 0))
  trx += (missing * price('getEnergyFee')) / 1e6
  return { amount: atLeastOne(trx), symbol: 'TRX', ...use }
}

/** Rounded up to two decimals. */
const atLeastOne = (trx: number) => Math.max(1, Math.ceil(Number((trx * 100).toFixed(6))) / 100)

/** The first transfer of a token to an address needs twice the energy. */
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

async function readPrices() {
  const answer = await tryRead(
    get<{ chainParameter?: { key: string; value?: number }[] }>('/wallet/getchainparameters'),
  )
  return (name: keyof typeof USUAL_PRICES) =>
    answer?.chainParameter?.find(({ key }) => key === name)?.value ?? USUAL_PRICES[name]
}

const enc = encodeURIComponent

const get = <T>(path: string) => fetchJson<T>(nodes.tron + path, { timeoutMs: READ_TIMEOUT_MS })
