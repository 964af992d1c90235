import { chainRecord, chainTable } from '../../src/chains/chainTable'
import { ownNumber } from '../nodes'
import { callService } from '../service'

/** Polygon renamed its coin, and both names are in use. */
const newName = (symbol = '') => (symbol.toUpperCase() === 'MATIC' ? 'POL' : symbol.toUpperCase())

/** Returns the symbol of the coin that pays a chain's fees. */
export const feeCoin = (chain: string) => newName(chainRecord(chain)?.native ?? chain)

type Listed = { key: string; native: string; chainId?: number }

/** Asks the service about a chain that this build doesn't know. */
async function listed(chain: string): Promise<Listed | undefined> {
  const { chains } = await callService<{ chains: Listed[] }>('/chains')
  return chains.find(({ key }) => key.toUpperCase() === chain)
}

/** Whether a symbol stands for the chain's native coin. */
export async function isNativeCoin(chain: string, symbol: string): Promise<boolean> {
  const { native } = chainRecord(chain) ?? (await listed(chain)) ?? {}
  return Boolean(native) && newName(native) === newName(symbol)
}

/**
 * Returns the chain ID, which limits a signature to one chain. It never comes from the node, which
 * could turn a payment of cheap coins into one of expensive coins.
 */
export async function evmChainId(chain: string): Promise<number> {
  const known = chainRecord(chain)
  const chainId = known ? known.chainId : (ownNumber(chain) ?? (await listed(chain))?.chainId)
  const isTaken = chainTable.some((other) => other.key !== chain && other.chainId === chainId)
  if (!chainId || isTaken) throw new Error('不支持该网络')
  return chainId
}
