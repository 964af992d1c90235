import { type SimulationResult, sumByAsset } from '../../../workers/chains/simulationResult'
import { COIN_ADDRESS } from '../../chains/tokenKeys'
import type { OutcomeLine } from './outcome'
import type { TypedDataAnalysis } from './typedData'

/** Seaport, which most markets for collectibles share. Like the next one it is the same on every chain. */
const MARKETS = [
  '0x00000000000001ad428e4906ae43d8f9852d0dd6',
  '0x00000000000000adc04c56bf30ac9d3c0aaf14dc',
  '0x0000000000000068f116a894984e2db1123eb395',
]
export const isMarket = (contract: string) => MARKETS.includes(contract.toLowerCase())

/** CoW Protocol, where orders for tokens wait for somebody who fills them. */
const TOKEN_MARKET = '0x9008d19f58aabd9ed0d60971565aa8510560ab41'

type Changes = SimulationResult['changes']
type IsOwn = (address: string) => boolean

/** What an order at such a market gives and gets. Null for all others, and where any piece would do. */
export function marketOrder(
  { primaryType, verifyingContract, message }: TypedDataAnalysis,
  own: string,
): Changes | null {
  const isOwn: IsOwn = (address) => address.toLowerCase() === own.toLowerCase()
  try {
    if (primaryType === 'OrderComponents' && isMarket(verifyingContract)) {
      return ofPieces(message as PieceOrder, isOwn)
    }
    if (primaryType === 'Order' && verifyingContract === TOKEN_MARKET) {
      return ofTokens(message as TokenOrder, isOwn)
    }
  } catch {
    // The text of the message shows all the same.
  }
  return null
}

const HOUR_SECONDS = 3600

/**
 * Whether nobody can fill an order for tokens after an hour, when prices may be others. Markets for collectibles
 * are on every chain, and on some a dollar is worth a cent since its bridge failed.
 */
export const endsSoon = ({ message }: TypedDataAnalysis): boolean =>
  Number(Object(message).validTo ?? Infinity) <= Date.now() / 1000 + HOUR_SECONDS

/** So much of what it gives an order has to bring, by prices that the app knows. */
const FAIR = 0.95

/** Whether what an order gives comes back in other tokens. What has no price is worth nothing sure. */
export function isFairOrder(lines: Pick<OutcomeLine, 'kind' | 'usd'>[]): boolean {
  const worth = (wanted: string) =>
    lines
      .filter(({ kind }) => kind === wanted)
      .reduce((total, { usd = Number.NaN }) => total + usd, 0)
  return worth('in') >= FAIR * worth('out')
}

type TokenOrder = Record<
  'sellToken' | 'sellAmount' | 'feeAmount' | 'buyToken' | 'buyAmount' | 'receiver',
  string
>

function ofTokens(order: TokenOrder, isOwn: IsOwn): Changes {
  const { sellToken, buyToken, buyAmount, receiver } = order
  const given = BigInt(order.sellAmount) + BigInt(order.feeAmount)
  const token = buyToken.toLowerCase() === COIN_ADDRESS ? undefined : buyToken
  // Without a receiver the seller gets it.
  const isForOwn = BigInt(receiver) === 0n || isOwn(receiver)
  const got = isForOwn ? [{ token, units: String(BigInt(buyAmount)) }] : []
  return sumByAsset([{ token: sellToken, units: String(-given) }, ...got])
}

type Item = Record<
  'itemType' | 'token' | 'identifierOrCriteria' | 'startAmount' | 'endAmount' | 'recipient',
  string
>
type PieceOrder = { offerer: string; offer: Item[]; consideration: Item[] }

const COIN = 0
const TOKEN = 1
/** One piece, or several alike. */
const PIECES = [2, 3]

function ofPieces({ offerer, offer, consideration }: PieceOrder, isOwn: IsOwn): Changes | null {
  if (!isOwn(offerer)) return null
  const gets = consideration.filter(({ recipient }) => isOwn(recipient))
  return sumByAsset([
    ...offer.map((item) => changeOf(item, true)),
    ...gets.map((item) => changeOf(item, false)),
  ])
}

function changeOf(item: Item, isGiven: boolean) {
  const kind = Number(item.itemType)
  const isPiece = PIECES.includes(kind)
  if (kind !== COIN && kind !== TOKEN && !isPiece) throw new Error('Any piece of a collection')
  const [start, end] = [BigInt(item.startAmount), BigInt(item.endAmount)]
  // Prices may change with time: the worst of it counts.
  const units = start > end === isGiven ? start : end
  return {
    token: kind === COIN ? undefined : item.token,
    piece: isPiece ? String(item.identifierOrCriteria) : undefined,
    units: String(isGiven ? -units : units),
  }
}
