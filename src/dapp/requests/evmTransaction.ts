import { CODES, failure } from '../protocol'
import { RISK } from './riskWarnings'

/** A site's transaction in a normalized form for display, simulation and signature. */
export type EvmTransaction = {
  /** Empty if the transaction creates a contract. */
  to: string
  /** Lower case, with 0x and an even number of digits. */
  data: string
  value: bigint
  gas?: bigint
}

const UNREADABLE = '交易数据无法识别'
/** In hexadecimal digits. No chain accepts more. */
const MAX_DATA = 262_144

/** Treats null like undefined. */
function quantity(value: unknown): bigint | undefined {
  if (value === undefined || value === null) return undefined
  try {
    const number = BigInt(value as string)
    if (number >= 0n) return number
  } catch {
    // Throws below.
  }
  throw failure(CODES.invalid, UNREADABLE)
}

/** Throws if a request names another account. Without one, it means the wallet's own. */
export function checkSigner(address: unknown, ownAddress: string) {
  if (address === undefined || address === null) return
  if (String(address).toLowerCase() !== ownAddress.toLowerCase()) {
    throw failure(CODES.unauthorized, '请求的地址不是已连接的钱包')
  }
}

/** Normalizes a transaction. Throws if the signed one would differ from the request. */
export function readTransaction(
  request: unknown,
  wallet: { address: string; chainId: number },
): EvmTransaction {
  const fields = Object(request) as Record<string, unknown>
  const { from, chainId, type, to, data, input, value } = fields
  checkSigner(from, wallet.address)
  if ((quantity(chainId) ?? BigInt(wallet.chainId)) !== BigInt(wallet.chainId)) {
    throw failure(CODES.invalid, RISK.chainMismatch)
  }
  // Newer types can do more than the sheet shows, such as delegating the account to a contract.
  if ((quantity(type) ?? 0n) > 2n || fields.authorizationList) {
    throw failure(CODES.invalid, UNREADABLE)
  }
  // The wallet chooses its own gas price, but an invalid one shows that the site has made a
  // mistake.
  for (const price of ['gasPrice', 'maxFeePerGas', 'maxPriorityFeePerGas']) quantity(fields[price])
  // Sites use either name for the call data.
  const digits = /^(?:0x)?([0-9a-f]*)$/i.exec(String(data ?? input ?? ''))?.[1]?.toLowerCase()
  if (digits === undefined || digits.length > MAX_DATA) throw failure(CODES.invalid, UNREADABLE)
  const transaction = {
    to: String(to ?? '').trim(),
    // Add the missing digit like the signer does, so that the sheet shows the same call.
    data: digits === '0' ? '0x' : `0x${digits.length % 2 ? '0' : ''}${digits}`,
    value: quantity(value) ?? 0n,
    gas: quantity(fields.gas ?? fields.gasLimit) || undefined,
  }
  // The account may be delegated to a contract, which would execute these data.
  const isOrder = transaction.to.toLowerCase() === wallet.address.toLowerCase()
  if (isOrder && transaction.data !== '0x') throw failure(CODES.invalid, UNREADABLE)
  // Without a recipient, the data have to contain the code of a new contract.
  if (!transaction.to && transaction.data === '0x') throw failure(CODES.invalid, UNREADABLE)
  return transaction
}
