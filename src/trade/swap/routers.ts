import type { Arrival, Router } from '../../../workers/chains/arrival'
import { number, part } from '../../../workers/chains/readCall'
import { loadChainCodecs } from '../../chains/chainCodecs'
import { chainSetting } from '../../chains/chainSetting'
import { normalAddress } from '../../chains/tokenKeys'
import { swapRouters } from '../../platform/settings'

/**
 * The calls of the largest cross-chain router begin with one record. It contains the receiver, the destination
 * chain, and whether another call follows there. With such a call, the coins would go to a contract that serves
 * whoever built it.
 */
const BRIDGE_RECORD = ['to:0.5', 'chain:0.7', '0:0.9']
/** The record's coin and amount, for calls that don't say what arrives. */
const SENT_COIN = ['sent:0.4', 'least:0.6']

/** Replaces the name `bridge` by the fields that it stands for. */
function withBridgeRecord(fields: string[]): string[] {
  const [form, ...others] = fields
  if (form !== 'bridge') return fields
  const saysWhatArrives = others.some((field) => field.startsWith('token:'))
  return [...BRIDGE_RECORD, ...(saysWhatArrives ? [] : SENT_COIN), ...others]
}

/** The contracts that the build allows to take coins on a chain. */
const routersOn = (chain: string): Router[] =>
  chainSetting(swapRouters, chain).map((setting) => {
    const [address = '', methods = '', ...fields] = setting.split('/')
    return {
      address: normalAddress(address),
      methods: methods.toLowerCase().split(','),
      fields: withBridgeRecord(fields).map(
        (field) => field.split(':') as [name: string, position: string],
      ),
    }
  })

/**
 * What a call itself has to guarantee because no simulation shows it: the result on another chain, and on
 * chains without simulations everything. Solana's bridges use their own chain numbers.
 */
function neededFor(fromChain: string, toChain: string, isSimulated: boolean): string[] {
  if (fromChain !== toChain) return fromChain === 'SOL' ? ['to'] : ['to', 'chain']
  return isSimulated ? [] : ['to', 'token', 'least']
}

/** The routers that may be called for a swap. */
export const routersFor = (fromChain: string, toChain: string, isSimulated = fromChain !== 'TRX') =>
  routersOn(fromChain).filter(({ fields }) =>
    neededFor(fromChain, toChain, isSimulated).every((needed) =>
      fields.some(([name]) => name === needed),
    ),
  )

/** Swaps within Solana need no known router: the key page checks all of their instructions. */
export const hasRouter = (fromChain: string, toChain: string): boolean =>
  (fromChain === 'SOL' && toChain === 'SOL') || routersFor(fromChain, toChain).length > 0

/** Reads an argument. Each index but the last leads to another part of the call by an offset. */
function argument(args: string, [position, ...rest]: string[]): bigint {
  if (rest.length) return argument(part(args, Number(position)), rest)
  // A list begins with its length.
  return number(args, position === 'last' ? Number(number(args, 0)) : Number(position))
}

type Call = { to: string; data: string; spender: string }

/** The allowlist of swap routers: whether only these can take the payment, and the call guarantees what no simulation shows. */
export async function isTrusted(
  chain: string,
  { to, data, spender }: Call,
  arrival: Arrival,
  isSimulated?: boolean,
): Promise<boolean> {
  const { isRouterCall, matchesArrival } = await loadChainCodecs()
  const call = data.trim().replace(/^0x/i, '').toLowerCase()
  const read = (position: string) => argument(call.slice(8), position.split('.'))
  return (
    routersOn(chain).some(({ address }) => address === normalAddress(spender)) &&
    routersFor(chain, arrival.chain, isSimulated).some(
      (router) => isRouterCall(router, to, call) && matchesArrival(router, chain, arrival, read),
    )
  )
}
