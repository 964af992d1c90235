import { addressWord } from '../../src/chains/addressWord'
import { chainRecord, chainTable } from '../../src/chains/chainTable'
import { stablecoins } from '../../src/chains/stablecoins'
import { normalAddress } from '../../src/chains/tokenKeys'
import { type AssetAmount, COINS } from './assets'

/** What a swap has to bring, and to which address. */
export type Arrival = { chain: string; to: string; least: AssetAmount }

/** Whom a build lets take coins. Where methods are named, with the places at which their calls say what. */
export type Router = { address: string; methods: string[]; says: [what: string, place: string][] }

/** Whether a call is one that this build knows; both in hexadecimal digits. */
export const isRouterCall = ({ address, methods }: Router, to: string, call: string): boolean =>
  address === normalAddress(to) && methods.some((method) => call.startsWith(method))

/** Whether a call says that it brings what was bought; `read` finds the number at one of its places. */
export function matchesArrival(
  { says }: Router,
  from: string,
  arrival: Arrival,
  read: (place: string) => bigint,
): boolean {
  // Of two chains' own coins, both 0, one may be worth next to nothing: which is meant has to be named.
  const isOnItsWay = says.some(([what]) => what === 'sent')
  const least = isOnItsWay ? sameOn(from, arrival) : arrival.least
  if (!least) return false
  const { token, units } = least
  const isBought = (number: bigint) => (token ? [addressWord(token)] : COINS).includes(number)
  const chainId = chainRecord(arrival.chain)?.chainId
  const isMeant: Record<string, (number: bigint) => boolean> = {
    // Whatever has no such number has another one at each bridge.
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

/** The same coin on the paying chain: bridges that exchange there say only what they bring over. */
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
