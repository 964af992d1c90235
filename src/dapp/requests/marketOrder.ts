import { changeOf, type SeaportItem } from '../../../workers/chains/seaportItems'
import { type SimulationResult, sumByAsset } from '../../../workers/chains/simulationResult'
import { COIN_ADDRESS } from '../../chains/tokenKeys'
import { spenderName } from '../../wallet/config/knownSpenders'
import type { OutcomeLine } from './outcome'
import type { TypedDataAnalysis } from './typedData'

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
    if (spenderName(verifyingContract) === 'Seaport') {
      if (primaryType === 'OrderComponents') return ofPieces(message as PieceOrder, isOwn)
      if (primaryType === 'BulkOrder') return ofBulk(message as BulkOrder, isOwn)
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

/** The share of what an exchange costs that it has to bring at known prices. */
const FAIR = 0.95

type Priced = Pick<OutcomeLine, 'kind' | 'usd'>[]

/** NaN unless each amount has a price. */
const worthOf = (lines: Priced, wanted: OutcomeLine['kind']) =>
  lines
    .filter(({ kind }) => kind === wanted)
    .reduce((total, { usd = Number.NaN }) => total + usd, 0)

/** Returns false for amounts without a price. */
export const isFair = (lines: Priced) => worthOf(lines, 'in') >= FAIR * worthOf(lines, 'out')

/** Returns false for amounts without a price, too. */
export const isUnfair = (lines: Priced) => worthOf(lines, 'in') < FAIR * worthOf(lines, 'out')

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

type PieceOrder = {
  offerer: string
  offer: SeaportItem[]
  consideration: (SeaportItem & { recipient: string })[]
}

/** Orders that are signed together, in nested lists. Empty ones fill them up. */
type BulkOrder = { tree: unknown[] }

/** Buyers may fill each order alone, so their prices aren't added up. */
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
