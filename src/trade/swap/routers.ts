import type { Arrival, Router } from '../../../workers/chains/arrival'
import { number, part } from '../../../workers/chains/readCall'
import { loadChainCodecs } from '../../chains/chainCodecs'
import { chainSetting } from '../../chains/chainSetting'
import { normalAddress } from '../../chains/tokenKeys'
import { swapRouters } from '../../platform/settings'

/** Whom this build lets take coins on a chain. */
const routersOn = (chain: string): Router[] =>
  chainSetting(swapRouters, chain).map((place) => {
    const [address = '', methods = '', ...says] = place.split('/')
    const pairs = says.map((one) => one.split(':') as [what: string, place: string])
    return {
      address: normalAddress(address),
      methods: methods.toLowerCase().split(','),
      says: pairs,
    }
  })

/**
 * What a call has to say by itself, for no trial shows it: on another chain, where the coins arrive, and
 * where nothing is tried out all that they buy. The bridges of Solana have numbers of their own for chains.
 */
function neededFor(fromChain: string, toChain: string, isTried: boolean): string[] {
  if (fromChain !== toChain) return fromChain === 'SOL' ? ['to'] : ['to', 'chain']
  return isTried ? [] : ['to', 'token', 'least']
}

/** Who may be called for a swap. */
export const routersFor = (fromChain: string, toChain: string, isTried = fromChain !== 'TRX') =>
  routersOn(fromChain).filter(({ says }) =>
    neededFor(fromChain, toChain, isTried).every((what) => says.some(([said]) => said === what)),
  )

/** Whether a swap can be carried out. One that stays on Solana checks itself, whoever takes part. */
export const hasRouter = (fromChain: string, toChain: string): boolean =>
  (fromChain === 'SOL' && toChain === 'SOL') || routersFor(fromChain, toChain).length > 0

/** The argument that a way of places leads to, each but the last by an offset. */
function argument(args: string, [place, ...rest]: string[]): bigint {
  if (rest.length) return argument(part(args, Number(place)), rest)
  // A list begins with its length.
  return number(args, place === 'last' ? Number(number(args, 0)) : Number(place))
}

type Call = { to: string; data: string; spender: string }

/** Whether nobody but trusted contracts can take what a swap pays, and the call itself says enough. */
export async function isTrusted(
  chain: string,
  { to, data, spender }: Call,
  arrival: Arrival,
  isTried?: boolean,
): Promise<boolean> {
  const { isRouterCall, matchesArrival } = await loadChainCodecs()
  const call = data.trim().replace(/^0x/i, '').toLowerCase()
  const read = (place: string) => argument(call.slice(8), place.split('.'))
  return (
    routersOn(chain).some(({ address }) => address === normalAddress(spender)) &&
    routersFor(chain, arrival.chain, isTried).some(
      (router) => isRouterCall(router, to, call) && matchesArrival(router, chain, arrival, read),
    )
  )
}
