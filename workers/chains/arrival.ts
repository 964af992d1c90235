import { addressWord } from '../../src/chains/addressWord'
import { chainRecord, chainTable } from '../../src/chains/chainTable'
import { stablecoins } from '../../src/chains/stablecoins'
import { normalAddress } from '../../src/chains/tokenKeys'
import { type AssetAmount, COINS } from './assets'

/** The minimum that a swap has to deliver, and the recipient. */
export type Arrival = { chain: string; to: string; least: AssetAmount }

/** A contract that the build allows to take coins. `fields` lists where its calls contain which value. */
export type Router = {
  address: string
  methods: string[]
  fields: [name: string, position: string][]
}

/** Whether the build allows this call. `methods` and `call` are hexadecimal. */
export const isRouterCall = ({ address, methods }: Router, to: string, call: string): boolean =>
  address === normalAddress(to) && methods.some((method) => call.startsWith(method))

/** Whether a call guarantees the delivery. `read` returns the number at a position in the call. */
export function matchesArrival(
  { fields }: Router,
  from: string,
  arrival: Arrival,
  read: (position: string) => bigint,
): boolean {
  // A bridge that delivers the same coin names it only on the paying chain. Chains' own coins are all 0 there, so
  // both chains must have the same one.
  const isSent = fields.some(([name]) => name === 'sent')
  const least = isSent ? sameCoinOn(from, arrival) : arrival.least
  if (!least) return false
  const { token, units } = least
  const isBought = (number: bigint) => (token ? [addressWord(token)] : COINS).includes(number)
  const chainId = chainRecord(arrival.chain)?.chainId
  const checks: Record<string, (number: bigint) => boolean> = {
    // Chains without an ID have a different number at each bridge.
    chain: (number) =>
      chainId
        ? number === BigInt(chainId)
        : chainTable.every((other) => BigInt(other.chainId ?? -1) !== number),
    to: (number) => number === addressWord(arrival.to),
    token: isBought,
    sent: isBought,
    least: (number) => number >= BigInt(units),
  }
  return fields.every(([name, position]) => {
    const number = read(position)
    return checks[name]?.(number) ?? number === BigInt(name)
  })
}

/** Returns the bought coin on the paying chain, for bridges whose calls only name that one. */
function sameCoinOn(from: string, { chain, least }: Arrival): AssetAmount | undefined {
  const { token, units } = least
  if (!token) return chainRecord(chain)?.native === chainRecord(from)?.native ? least : undefined
  const target = stablecoins[chain]?.find(
    ({ address }) => normalAddress(address) === normalAddress(token),
  )
  const source = stablecoins[from]?.find(({ symbol }) => symbol === target?.symbol)
  if (!target || !source) return undefined
  const scaledUnits =
    (BigInt(units) * 10n ** BigInt(source.decimals)) / 10n ** BigInt(target.decimals)
  return { token: source.address, units: String(scaledUnits) }
}
