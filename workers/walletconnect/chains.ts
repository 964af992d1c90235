import { chainTable } from '../../src/chains/chainTable'

/** The numbers of the EVM chains that a DApp can ask for. */
export const chainIds = chainTable.flatMap(({ chainId }) => chainId ?? [])

/** `id` as in "eip155:1". */
export function chainOf(id: string): { key: string; name: string } {
  const chain = chainTable.find(({ chainId }) => chainId && `eip155:${chainId}` === id)
  if (!chain) throw new Error('不支持该网络')
  return chain
}
