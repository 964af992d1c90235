import { CODES, failure } from '../protocol'
import { RISK } from './riskWarnings'

/** A page's transaction in the one form that is shown, simulated and signed. */
export type EvmTransaction = {
  /** Empty when the transaction creates a contract. */
  to: string
  /** "0x" and whole bytes in lower case. */
  data: string
  value: bigint
  gas?: bigint
}

const UNREADABLE = '交易数据无法识别'
/** In hexadecimal digits: no chain takes more. */
const MAX_DATA = 262_144

/** Null and nothing count as absent. */
function quantity(value: unknown): bigint | undefined {
  if (value === undefined || value === null) return undefined
  try {
    const number = BigInt(value as string)
    if (number >= 0n) return number
  } catch {
    // Said below.
  }
  throw failure(CODES.invalid, UNREADABLE)
}

/** Refuses to answer for another account; a request that names none means the wallet's own. */
export function checkSigner(named: unknown, own: string) {
  if (named === undefined || named === null) return
  if (String(named).toLowerCase() !== own.toLowerCase()) {
    throw failure(CODES.unauthorized, '请求的地址不是已连接的钱包')
  }
}

/** Refuses whatever could only be signed as something else than the page asked for. */
export function readTransaction(
  request: unknown,
  own: { address: string; chainId: number },
): EvmTransaction {
  const named = Object(request) as Record<string, unknown>
  const { from, chainId, type, to, data, input, value } = named
  checkSigner(from, own.address)
  if ((quantity(chainId) ?? BigInt(own.chainId)) !== BigInt(own.chainId)) {
    throw failure(CODES.invalid, RISK.chainMismatch)
  }
  // The newer ones do more than the sheet shows, such as handing the account to a contract.
  if ((quantity(type) ?? 0n) > 2n || named.authorizationList) {
    throw failure(CODES.invalid, UNREADABLE)
  }
  // The wallet finds its own price, but nonsense means that the page is mistaken.
  for (const price of ['gasPrice', 'maxFeePerGas', 'maxPriorityFeePerGas']) quantity(named[price])
  // Pages name the call data either way.
  const digits = /^(?:0x)?([0-9a-f]*)$/i.exec(String(data ?? input ?? ''))?.[1]?.toLowerCase()
  if (digits === undefined || digits.length > MAX_DATA) throw failure(CODES.invalid, UNREADABLE)
  const transaction = {
    to: String(to ?? '').trim(),
    // A signer completes half a byte like this, which makes another call of it.
    data: digits === '0' ? '0x' : `0x${digits.length % 2 ? '0' : ''}${digits}`,
    value: quantity(value) ?? 0n,
    gas: quantity(named.gas ?? named.gasLimit) || undefined,
  }
  // Another wallet with the same keys may have handed the account to a contract, which then obeys such data.
  const isOrder = transaction.to.toLowerCase() === own.address.toLowerCase()
  if (isOrder && transaction.data !== '0x') throw failure(CODES.invalid, UNREADABLE)
  // Without a recipient the data are the code of a new contract.
  if (!transaction.to && transaction.data === '0x') throw failure(CODES.invalid, UNREADABLE)
  return transaction
}
