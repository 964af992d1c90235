import { byChain, chainRecord } from '../chains/chainTable'
import { namedChains, nodes, rpcProvider } from '../platform/settings'
import { jsonRpc } from './fetchJson'
import { findNetwork } from './pickers/customNetworks'

/** The networks of the RPC provider, by chain key. */
export const ALCHEMY_EVM = byChain('provider')

/** Public nodes by chain key, in the order in which they are tried. */
export const EVM_PUBLIC_RPC: Readonly<Record<string, string[]>> = Object.fromEntries(
  [...Object.keys(ALCHEMY_EVM), ...namedChains]
    .filter((key) => chainRecord(key)?.family === 'EVM')
    .map((key) => [key, nodes.evm(key)]),
)

/** Returns the provider's URL of a network. */
export function providerUrl(network: string): string | undefined {
  const { host, key } = rpcProvider
  return host && key ? `https://${network}.${host}/v2/${key}` : undefined
}

export function alchemyUrl(chainKey: string): string | undefined {
  const network = ALCHEMY_EVM[chainKey]
  return network && providerUrl(network)
}

function endpoints(chainKey: string): string[] {
  const last = alchemyUrl(chainKey) ?? findNetwork(chainKey)?.rpcUrl
  return [...(EVM_PUBLIC_RPC[chainKey] ?? []), ...(last ? [last] : [])]
}

/**
 * Asks the nodes of a chain one after the other, and returns the first result, which can be null.
 * Fails with the last error. The timeout applies to each node.
 */
export async function evmRpcCall<T = unknown>(
  chainKey: string,
  method: string,
  params: unknown[],
  timeoutMs = 9000,
): Promise<T> {
  let failure: unknown = new Error(`no rpc for chain ${chainKey}`)
  for (const url of endpoints(chainKey)) {
    try {
      return await jsonRpc<T>(url, method, params, timeoutMs)
    } catch (error) {
      failure = error
    }
  }
  throw failure
}
