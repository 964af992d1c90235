import { chainTable } from '../../src/chains/chainTable'

/** The numbers of the EVM chains that a DApp can ask for. */
export const chainIds = chainTable.flatMap(({ chainId }) => chainId ?? [])

/** `id` as in "eip155:1". */
export const chainOf = (id: string) =>
  chainTable.find(({ chainId }) => chainId && `eip155:${chainId}` === id)
