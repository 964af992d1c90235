import { balanceFigure, fromBaseUnits } from '../../format/amounts'
import { evmRpcCall } from '../../wallet/evmRpc'
import { padUint } from '../../wallet/padUint'

/** How much of a token one address may move on the owner's behalf. */
export type Allowance = {
  chain: string
  token: string
  spender: string
  /** Base units. */
  units: bigint
  decimals: number
  /** Empty when the token does not say. */
  symbol: string
}

const TIMEOUT_MS = 9000

/** Asks the chain itself. */
export async function readAllowance(
  place: Pick<Allowance, 'chain' | 'token' | 'spender'>,
  owner: string,
): Promise<Allowance> {
  const { chain, token, spender } = place
  const ask = async (data: string) =>
    (await evmRpcCall<string>(chain, 'eth_call', [{ to: token, data }, 'latest'], TIMEOUT_MS)) ?? ''
  const [allowed, decimals, symbol] = await Promise.all([
    ask(`0xdd62ed3e${padUint(owner)}${padUint(spender)}`),
    ask('0x313ce567').catch(() => '0x12'), // most tokens have 18
    ask('0x95d89b41').catch(() => ''),
  ])
  if (allowed === '0x' || decimals === '0x') throw new Error('这个地址上没有代币合约')
  return {
    ...place,
    units: BigInt(allowed),
    decimals: Number(BigInt.asUintN(8, BigInt(decimals || '0x12'))),
    symbol: textOf(symbol),
  }
}

/** Reads the one text that a contract answered. */
export function textOf(answer: string): string {
  const bytes = answer.slice(130, 130 + 2 * Number(`0x${answer.slice(66, 130) || 0}`))
  try {
    return decodeURIComponent(bytes.replace(/../g, '%$&')).replace(/\0+$/, '')
  } catch {
    return '' // no text after all
  }
}

/** Nobody has this much of any token; DApps ask for it to be asked only once. */
const UNLIMITED = 2n ** 200n

export function allowanceFigure({ units, decimals }: Pick<Allowance, 'units' | 'decimals'>) {
  if (units > UNLIMITED) return '无限授权'
  const amount = fromBaseUnits(units, decimals)
  const figure = balanceFigure(amount)
  // A little is not nothing: it can still be taken back.
  return figure === '0' ? balanceFigure(amount, decimals) : figure
}
