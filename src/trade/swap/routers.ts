import { number, part } from '../../../workers/chains/readCall'
import type { Arrival } from '../../../workers/chains/solanaSwap'
import { loadChainCodecs } from '../../chains/chainCodecs'
import { chainRecord } from '../../chains/chainTable'
import { normalAddress } from '../../chains/tokenKeys'
import { swapRouters } from '../../platform/settings'
import { NATIVE_PSEUDO } from './tokens'

/** Whom this build lets take coins; where a method is named, with the ways to what its arguments say. */
const routersOn = (chain: string) =>
  swapRouters.split(/\s+/).flatMap((entry) => {
    const [name = '', place = ''] = entry.split('=')
    const [address, method, ...args] = place.split('/')
    const isMeant = [chain, chainRecord(chain)?.family].includes(name)
    const says = new Map(args.map((arg) => arg.split(':') as [what: string, way: string]))
    return address && isMeant ? [{ address: normalAddress(address), method, says }] : []
  })

/** On Solana: who may take coins to another chain. */
export const bridgeSigners = () => routersOn('SOL').map(({ address }) => address)

/** Who may be called for a swap. What no trial shows, the call has to say by itself. */
function routersFor(fromChain: string, toChain: string) {
  const isCross = fromChain !== toChain
  const outcome = isCross || fromChain === 'TRX' ? ['to', 'token', 'least'] : []
  const needed = isCross ? ['chain', ...outcome] : outcome
  return routersOn(fromChain).filter(({ says }) => needed.every((what) => says.has(what)))
}

/** Whether a swap can be carried out. One that stays on Solana checks itself, whoever takes part. */
export const hasRouter = (fromChain: string, toChain: string): boolean =>
  fromChain === 'SOL'
    ? toChain === 'SOL' || bridgeSigners().length > 0
    : routersFor(fromChain, toChain).length > 0

/** The argument that a way of places leads to, each but the last by an offset. */
function argument(args: string, [place, ...rest]: string[]): bigint {
  return rest.length ? argument(part(args, Number(place)), rest) : number(args, Number(place))
}

type Call = { to: string; data: string; spender: string }

/**
 * Whether nobody but trusted contracts can take what a swap pays. What comes on another chain no trial
 * shows, and on this one a node could lie: so the call itself says it.
 */
export async function isTrusted(
  chain: string,
  { to, data, spender }: Call,
  { chain: toChain, to: recipient, least }: Arrival,
): Promise<boolean> {
  const { addressWord } = await loadChainCodecs()
  const call = data.trim().replace(/^0x/i, '').toLowerCase()
  const tokens = least.token ? [addressWord(least.token)] : [0n, BigInt(NATIVE_PSEUDO)]
  const isMeant: Record<string, (word: bigint) => boolean> = {
    chain: (word) => word === BigInt(chainRecord(toChain)?.chainId ?? 0),
    to: (word) => word === addressWord(recipient),
    token: (word) => tokens.includes(word),
    least: (word) => word >= BigInt(least.units),
  }
  return (
    routersOn(chain).some(({ address }) => address === normalAddress(spender)) &&
    routersFor(chain, toChain)
      .filter(
        ({ address, method = '' }) => address === normalAddress(to) && call.startsWith(method),
      )
      .some(({ says }) =>
        [...says].every(([what, way]) => isMeant[what]?.(argument(call.slice(8), way.split('.')))),
      )
  )
}
