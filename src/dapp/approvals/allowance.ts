import { formatBalance, fromBaseUnits } from '../../format/amounts'
import { evmRpcCall } from '../../wallet/evmRpc'
import { padUint } from '../../wallet/padUint'

export type Place = {
  chain: string
  token: string
  spender: string
  /** Of a collection: the number of the one that may be taken, or "all". */
  piece?: string
}

/** How much of a token one address may move on the owner's behalf. */
export type Allowance = Place & {
  /** Base units. */
  units: bigint
  decimals: number
  /** Empty when the token does not say. */
  symbol: string
}

const TIMEOUT_MS = 9000

/** There is no such token or piece, so nobody can take it. */
export class NoTokenError extends Error {
  override message = '这个地址上没有代币合约'
}

/** Asks the chain itself. */
export async function readAllowance(place: Place, owner: string): Promise<Allowance> {
  const { chain, token, spender, piece } = place
  const ask = async (data: string) =>
    (await evmRpcCall<string>(chain, 'eth_call', [{ to: token, data }, 'latest'], TIMEOUT_MS)) ?? ''
  const [allowed, decimals, symbol] = await Promise.all([
    Promise.all(questionsAbout(place, owner).map(ask)).catch((error) => {
      throw /revert/i.test(String(error)) ? new NoTokenError() : error
    }),
    piece === undefined ? ask('0x313ce567').catch(() => '0x12') : '0x0', // most tokens have 18
    ask('0x95d89b41').catch(() => ''),
  ])
  if ([...allowed, decimals].includes('0x')) throw new NoTokenError()
  const [units = 0n, holder] = allowed.map(BigInt)
  const isPiece = holder !== undefined
  return {
    ...place,
    units: isPiece ? BigInt(units === BigInt(spender) && holder === BigInt(owner)) : units,
    decimals: Number(BigInt.asUintN(8, BigInt(decimals || '0x12'))),
    symbol: textOf(symbol),
  }
}

/** allowance; isApprovedForAll; or getApproved and ownerOf, as the next owner may allow the same. */
function questionsAbout({ spender, piece }: Place, owner: string): string[] {
  if (piece === undefined) return [`0xdd62ed3e${padUint(owner)}${padUint(spender)}`]
  if (piece === 'all') return [`0xe985e9c5${padUint(owner)}${padUint(spender)}`]
  return [`0x081812fc${padUint(piece)}`, `0x6352211e${padUint(piece)}`]
}

/** The call that takes a right to pieces back. */
export const revokeCall = ({ spender, piece }: Place) =>
  piece === 'all'
    ? `0xa22cb465${padUint(spender)}${padUint(0)}`
    : `0x095ea7b3${padUint(0)}${padUint(piece ?? 0)}`

/** Reads the one text that a contract answered. */
export function textOf(answer: string): string {
  const bytes = answer.slice(130, 130 + 2 * Number(`0x${answer.slice(66, 130) || 0}`))
  try {
    return decodeURIComponent(bytes.replace(/../g, '%$&')).replace(/\0+$/, '')
  } catch {
    return '' // no text after all
  }
}

/** Nobody has this much of any token; DApps ask for it to be asked only once. */
const UNLIMITED = 2n ** 200n

export function allowanceFigure({
  units,
  decimals,
  piece,
}: Pick<Allowance, 'units' | 'decimals' | 'piece'>) {
  if (piece) return piece === 'all' ? '全部' : `#${piece}`
  if (units > UNLIMITED) return '无限授权'
  const amount = fromBaseUnits(units, decimals)
  const figure = formatBalance(amount)
  // A little is not nothing: it can still be taken back.
  return figure === '0' ? formatBalance(amount, decimals) : figure
}
