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
  ownAddress: string,
): Changes | null {
  const isOwn: IsOwn = (address) => address.toLowerCase() === ownAddress.toLowerCase()
  try {
    if (spenderName(verifyingContract) === 'Seaport') {
      if (primaryType === 'OrderComponents') return nftOrderChanges(message as NftOrder, isOwn)
      if (primaryType === 'BulkOrder') return bulkOrderChanges(message as BulkOrder, isOwn)
    }
    if (primaryType === 'Order' && verifyingContract === TOKEN_MARKET) {
      return tokenOrderChanges(message as TokenOrder, isOwn)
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
const MIN_VALUE_RATIO = 0.95

type Priced = Pick<OutcomeLine, 'kind' | 'usd'>[]

/** Returns NaN if a price is unknown. */
const totalUsd = (lines: Priced, kindToSum: OutcomeLine['kind']) =>
  lines
    .filter(({ kind }) => kind === kindToSum)
    .reduce((total, { usd = Number.NaN }) => total + usd, 0)

/** Returns false if a price is unknown. */
export const isFair = (lines: Priced) =>
  totalUsd(lines, 'in') >= MIN_VALUE_RATIO * totalUsd(lines, 'out')

/** Also returns false if a price is unknown. */
export const isUnfair = (lines: Priced) =>
  totalUsd(lines, 'in') < MIN_VALUE_RATIO * totalUsd(lines, 'out')

type TokenOrder = Record<
  'sellToken' | 'sellAmount' | 'feeAmount' | 'buyToken' | 'buyAmount' | 'receiver',
  string
>

function tokenOrderChanges(order: TokenOrder, isOwn: IsOwn): Changes {
  const { sellToken, buyToken, buyAmount, receiver } = order
  const sold = BigInt(order.sellAmount) + BigInt(order.feeAmount)
  const token = buyToken.toLowerCase() === COIN_ADDRESS ? undefined : buyToken
  // Without a receiver, the seller gets the tokens.
  const isReceiver = BigInt(receiver) === 0n || isOwn(receiver)
  const bought = isReceiver ? [{ token, units: String(BigInt(buyAmount)) }] : []
  return sumByAsset([{ token: sellToken, units: String(-sold) }, ...bought])
}

type NftOrder = {
  offerer: string
  offer: SeaportItem[]
  consideration: (SeaportItem & { recipient: string })[]
}

/** A list of orders with one signature, nested and filled up with empty ones. */
type BulkOrder = { tree: unknown[] }

/** Buyers may fill each order alone, so the prices aren't added up. */
function bulkOrderChanges({ tree }: BulkOrder, isOwn: IsOwn): Changes | null {
  const orders = tree.flat(Infinity) as NftOrder[]
  const changes = orders
    .filter(({ offerer }) => BigInt(offerer) !== 0n)
    .map((order) => nftOrderChanges(order, isOwn))
  return changes.length > 0 && changes.every((part) => part !== null) ? changes.flat() : null
}

function nftOrderChanges(
  { offerer, offer, consideration }: NftOrder,
  isOwn: IsOwn,
): Changes | null {
  if (!isOwn(offerer)) return null
  const received = consideration.filter(({ recipient }) => isOwn(recipient))
  return sumByAsset([
    ...offer.map((item) => changeOf(item, true)),
    ...received.map((item) => changeOf(item, false)),
  ])
}
