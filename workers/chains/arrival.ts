import { addressWord } from '../../src/chains/addressWord'
import { chainRecord, chainTable } from '../../src/chains/chainTable'
import { stablecoins } from '../../src/chains/stablecoins'
import { normalAddress } from '../../src/chains/tokenKeys'
import { type AssetAmount, COINS } from './assets'

/** The minimum that a swap has to deliver, and the recipient. */
export type Arrival = { chain: string; to: string; least: AssetAmount }

/** A contract that the build allows to take coins. `says` tells where the calls of its methods contain what. */
export type Router = { address: string; methods: string[]; says: [what: string, place: string][] }

/** Whether the build allows this call. `methods` and `call` are hexadecimal. */
export const isRouterCall = ({ address, methods }: Router, to: string, call: string): boolean =>
  address === normalAddress(to) && methods.some((method) => call.startsWith(method))

/** Whether a call guarantees the delivery. `read` returns the number at a place of the call. */
export function matchesArrival(
  { says }: Router,
  from: string,
  arrival: Arrival,
  read: (place: string) => bigint,
): boolean {
  // A bridge that delivers the same coin names it only on the paying chain. Chains' own coins are all 0 there, so
  // both chains must have the same one.
  const isSent = says.some(([what]) => what === 'sent')
  const least = isSent ? sameOn(from, arrival) : arrival.least
  if (!least) return false
  const { token, units } = least
  const isBought = (number: bigint) => (token ? [addressWord(token)] : COINS).includes(number)
  const chainId = chainRecord(arrival.chain)?.chainId
  const isMeant: Record<string, (number: bigint) => boolean> = {
    // Chains without an ID have a different number at each bridge.
    chain: (number) =>
      chainId
        ? number === BigInt(chainId)
        : chainTable.every((one) => BigInt(one.chainId ?? -1) !== number),
    to: (number) => number === addressWord(arrival.to),
    token: isBought,
    sent: isBought,
    least: (number) => number >= BigInt(units),
  }
  return says.every(([what, place]) => {
    const number = read(place)
    return isMeant[what]?.(number) ?? number === BigInt(what)
  })
}

/** Returns the same coin on the paying chain, for bridges whose calls only contain that one. */
function sameOn(from: string, { chain, least }: Arrival): AssetAmount | undefined {
  const { token, units } = least
  if (!token) return chainRecord(chain)?.native === chainRecord(from)?.native ? least : undefined
  const there = stablecoins[chain]?.find(
    ({ address }) => normalAddress(address) === normalAddress(token),
  )
  const here = stablecoins[from]?.find(({ symbol }) => symbol === there?.symbol)
  if (!there || !here) return undefined
  const scaled = (BigInt(units) * 10n ** BigInt(here.decimals)) / 10n ** BigInt(there.decimals)
  return { token: here.address, units: String(scaled) }
}
