import { chainRecord, chainTable } from '../../src/chains/chainTable'
import { ownNumber } from '../nodes'
import { callService } from '../service'

/** Polygon's coin was renamed, and both names are in use. */
const newName = (symbol = '') => (symbol.toUpperCase() === 'MATIC' ? 'POL' : symbol.toUpperCase())

/** The coin that pays a chain's fees. */
export const feeCoin = (chain: string) => newName(chainRecord(chain)?.native ?? chain)

type Listed = { key: string; native: string; chainId?: number }

/** What the service says of a chain that the wallet was not built with. */
async function listed(chain: string): Promise<Listed | undefined> {
  const { chains } = await callService<{ chains: Listed[] }>('/chains')
  return chains.find(({ key }) => key.toUpperCase() === chain)
}

/** Whether a symbol means the chain's own coin. */
export async function isNativeCoin(chain: string, symbol: string): Promise<boolean> {
  const { native } = chainRecord(chain) ?? (await listed(chain)) ?? {}
  return Boolean(native) && newName(native) === newName(symbol)
}

/**
 * The number that makes a signature count on this chain alone. A node could name another one, and
 * turn a payment of cheap coins into one of dear ones.
 */
export async function evmChainId(chain: string): Promise<number> {
  const known = chainRecord(chain)
  const chainId = known ? known.chainId : (ownNumber(chain) ?? (await listed(chain))?.chainId)
  const isTaken = chainTable.some((other) => other.key !== chain && other.chainId === chainId)
  if (!chainId || isTaken) throw new Error('不支持该网络')
  return chainId
}
