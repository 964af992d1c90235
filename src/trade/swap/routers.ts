import { number, part } from '../../../workers/chains/readCall'
import { loadChainCodecs } from '../../chains/chainCodecs'
import { chainRecord } from '../../chains/chainTable'
import { normalAddress } from '../../chains/tokenKeys'
import { swapRouters } from '../../platform/settings'

/** Whom this build lets take coins on a chain, with a method and the way to whom it pays. */
const routersOn = (chain: string) =>
  swapRouters.split(/\s+/).flatMap((entry) => {
    const [name = '', place = ''] = entry.split('=')
    const [address, method, ...way] = place.split('/')
    const isMeant = [chain, chainRecord(chain)?.family].includes(name)
    return address && isMeant ? [{ address: normalAddress(address), method, way }] : []
  })

/** On Solana: who may take coins to another chain. */
export const bridgeSigners = () => routersOn('SOL').map(({ address }) => address)

/** Whether a swap can be carried out. One that stays on Solana checks itself, whoever takes part. */
export function hasRouter(fromChain: string, toChain: string): boolean {
  const isCross = fromChain !== toChain
  if (fromChain === 'SOL') return !isCross || bridgeSigners().length > 0
  return routersOn(fromChain).some(({ method }) => method || !isCross)
}

/** The argument that a way of places leads to, each but the last by an offset. */
function argument(args: string, [place, ...rest]: string[]): bigint {
  return rest.length ? argument(part(args, Number(place)), rest) : number(args, Number(place))
}

type Call = { to: string; data: string; spender: string }

/**
 * Whether nobody but trusted contracts can take what a swap pays. What comes on another chain no trial
 * shows: there, the call itself has to name the recipient.
 */
export async function isTrusted(
  chain: string,
  { to, data, spender }: Call,
  { isCross, recipient }: { isCross: boolean; recipient: string },
): Promise<boolean> {
  const { addressWord } = await loadChainCodecs()
  const call = data.trim().replace(/^0x/i, '').toLowerCase()
  const routers = routersOn(chain)
  return (
    routers.some(({ address }) => address === normalAddress(spender)) &&
    routers.some(
      ({ address, method, way }) =>
        address === normalAddress(to) &&
        (method
          ? call.startsWith(method) && argument(call.slice(8), way) === addressWord(recipient)
          : !isCross),
    )
  )
}
