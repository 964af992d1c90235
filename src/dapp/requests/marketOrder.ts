import { changeOf, type SeaportItem } from '../../../workers/chains/seaportItems'
import { type SimulationResult, sumByAsset } from '../../../workers/chains/simulationResult'
import { COIN_ADDRESS } from '../../chains/tokenKeys'
import { spenderName } from '../../wallet/config/knownSpenders'
import type { OutcomeLine } from './outcome'
import type { TypedDataAnalysis } from './typedData'

/** CoW Protocol, which fills token orders later. */
const TOKEN_MARKET = '0x9008d19f58aabd9ed0d60971565aa8510560ab41'

type Changes = SimulationResult['changes']
type IsOwn = (address: string) => boolean

/**
 * Returns what a known order gives and gets, or null if it is unknown or accepts any NFT of a
 * collection.
 */
export function marketOrder(
  { primaryType, verifyingContract, message }: TypedDataAnalysis,
  own: string,
): Changes | null {
  const isOwn: IsOwn = (address) => address.toLowerCase() === own.toLowerCase()
  try {
    if (spenderName(verifyingContract) === 'Seaport') {
      if (primaryType === 'OrderComponents') return ofPieces(message as PieceOrder, isOwn)
      if (primaryType === 'BulkOrder') return ofBulk(message as BulkOrder, isOwn)
    }
    if (primaryType === 'Order' && verifyingContract === TOKEN_MARKET) {
      return ofTokens(message as TokenOrder, isOwn)
    }
  } catch {
    // The sheet then shows the message itself.
  }
  return null
}

const HOUR_SECONDS = 3600

/**
 * Whether an order for tokens expires within an hour, before prices change much. NFT orders don't
 * qualify: they are valid on many chains, some of which have worthless copies of known stablecoins.
 */
export const endsSoon = ({ message }: TypedDataAnalysis): boolean =>
  Number(Object(message).validTo ?? Infinity) <= Date.now() / 1000 + HOUR_SECONDS

/** The minimum value of the gains in relation to the losses. */
const FAIR = 0.95

type Priced = Pick<OutcomeLine, 'kind' | 'usd'>[]

/** Returns NaN if a price is unknown. */
const worthOf = (lines: Priced, wanted: OutcomeLine['kind']) =>
  lines
    .filter(({ kind }) => kind === wanted)
    .reduce((total, { usd = Number.NaN }) => total + usd, 0)

/** Returns false if a price is unknown. */
export const isFair = (lines: Priced) => worthOf(lines, 'in') >= FAIR * worthOf(lines, 'out')

/** Also returns false if a price is unknown. */
export const isUnfair = (lines: Priced) => worthOf(lines, 'in') < FAIR * worthOf(lines, 'out')

type TokenOrder = Record<
  'sellToken' | 'sellAmount' | 'feeAmount' | 'buyToken' | 'buyAmount' | 'receiver',
  string
>

function ofTokens(order: TokenOrder, isOwn: IsOwn): Changes {
  const { sellToken, buyToken, buyAmount, receiver } = order
  const given = BigInt(order.sellAmount) + BigInt(order.feeAmount)
  const token = buyToken.toLowerCase() === COIN_ADDRESS ? undefined : buyToken
  // Without a receiver, the seller gets the tokens.
  const isForOwn = BigInt(receiver) === 0n || isOwn(receiver)
  const got = isForOwn ? [{ token, units: String(BigInt(buyAmount)) }] : []
  return sumByAsset([{ token: sellToken, units: String(-given) }, ...got])
}

type PieceOrder = {
  offerer: string
  offer: SeaportItem[]
  consideration: (SeaportItem & { recipient: string })[]
}

/** A list of orders with one signature, nested and filled up with empty ones. */
type BulkOrder = { tree: unknown[] }

/** Buyers may fill each order alone, so the prices aren't added up. */
function ofBulk({ tree }: BulkOrder, isOwn: IsOwn): Changes | null {
  const orders = tree.flat(Infinity) as PieceOrder[]
  const changes = orders
    .filter(({ offerer }) => BigInt(offerer) !== 0n)
    .map((order) => ofPieces(order, isOwn))
  return changes.length > 0 && changes.every((part) => part !== null) ? changes.flat() : null
}

function ofPieces({ offerer, offer, consideration }: PieceOrder, isOwn: IsOwn): Changes | null {
  if (!isOwn(offerer)) return null
  const gets = consideration.filter(({ recipient }) => isOwn(recipient))
  return sumByAsset([
    ...offer.map((item) => changeOf(item, true)),
    ...gets.map((item) => changeOf(item, false)),
  ])
}
