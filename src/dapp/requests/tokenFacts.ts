import { evmRpcCall } from '../../wallet/evmRpc'

const DECIMALS = '0x313ce567'
const SYMBOL = '0x95d89b41'
const TOTAL_SUPPLY = '0x18160ddd'
const IS_ERC721 = `0x01ffc9a780ac58cd${'0'.repeat(56)}`
const TIMEOUT_MS = 8000

/** Hexadecimal digits of the answer, none when the contract has no such function. */
async function read(chain: string, token: string, data: string): Promise<string> {
  try {
    const call = [{ to: token, data }, 'latest']
    const answer = await evmRpcCall<string>(chain, 'eth_call', call, TIMEOUT_MS)
    return /^0x([0-9a-f]*)$/i.exec(answer)?.[1] ?? ''
  } catch {
    return ''
  }
}

/** Printable ASCII alone: look-alike letters and invisible signs could imitate another token. */
export function hexUtf8(hex: string): string {
  const bytes = (hex.match(/../g) ?? []).map((pair) => Number.parseInt(pair, 16))
  return String.fromCharCode(...bytes.filter((byte) => byte >= 32 && byte <= 126)).trim()
}

/** A text with its length before it, or in older tokens a single word. */
function symbolOf(digits: string): string {
  const length = Number(`0x${digits.slice(64, 128) || '0'}`)
  const text = digits.length >= 192 ? hexUtf8(digits.slice(128, 128 + length * 2)) : ''
  const symbol = text || (digits.length >= 64 ? hexUtf8(digits.slice(0, 64)) : '')
  return symbol.length <= 16 ? symbol : ''
}

export type TokenMeta = { symbol: string; decimals: number }

/** Without an answer there is no symbol, and 18 decimals are assumed. */
export async function ercMeta(chain: string, token: string): Promise<TokenMeta> {
  const [decimals, symbol] = await Promise.all([
    read(chain, token, DECIMALS),
    read(chain, token, SYMBOL),
  ])
  const places = decimals ? Number(`0x${decimals}`) : 18
  return { symbol: symbolOf(symbol), decimals: places <= 255 ? places : 18 }
}

/** Whether a contract's tokens are single pieces (ERC-721), which it counts by number. */
export async function isNftContract(chain: string, token: string): Promise<boolean> {
  const digits = await read(chain, token, IS_ERC721)
  return digits !== '' && BigInt(`0x${digits}`) === 1n
}

export async function ercTotalSupply(chain: string, token: string): Promise<bigint | null> {
  const digits = await read(chain, token, TOTAL_SUPPLY)
  return digits ? BigInt(`0x${digits.slice(0, 64)}`) : null
}
