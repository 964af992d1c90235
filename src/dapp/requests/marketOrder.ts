import { type Foreseen, summed } from '../../../workers/chains/foreseen'
import type { TypedDataAnalysis } from './typedData'

/** Seaport, which most markets for collectibles share, has the same addresses on every chain. */
const MARKETS = [
  '0x00000000000001ad428e4906ae43d8f9852d0dd6',
  '0x00000000000000adc04c56bf30ac9d3c0aaf14dc',
  '0x0000000000000068f116a894984e2db1123eb395',
]

type Item = Record<
  'itemType' | 'token' | 'identifierOrCriteria' | 'startAmount' | 'endAmount' | 'recipient',
  string
>
type Order = { offerer: string; offer: Item[]; consideration: Item[] }

const COIN = 0
const TOKEN = 1
/** One piece, or several alike. */
const PIECES = [2, 3]

/** What an order at such a market gives and gets. Null for all others, and where any piece would do. */
export function marketOrder(
  { primaryType, verifyingContract, message }: TypedDataAnalysis,
  own: string,
): Foreseen['changes'] | null {
  if (primaryType !== 'OrderComponents' || !MARKETS.includes(verifyingContract)) return null
  const isOwn = (address: string) => address.toLowerCase() === own.toLowerCase()
  try {
    const { offerer, offer, consideration } = message as Order
    if (!isOwn(offerer)) return null
    const gets = consideration.filter(({ recipient }) => isOwn(recipient))
    return summed([
      ...offer.map((item) => changeOf(item, true)),
      ...gets.map((item) => changeOf(item, false)),
    ])
  } catch {
    return null // the text of the message shows all the same
  }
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
