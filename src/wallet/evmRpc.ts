import { getChain } from '../chains/catalogue'
import { byChain } from '../chains/chainTable'
import { nodes } from '../platform/settings'
import { jsonRpc } from './fetchJson'

/** The networks of the RPC provider, by chain key. */
export const ALCHEMY_EVM = byChain('provider')

/** Without host and key the provider is not used. */
const providerHost = process.env.EXPO_PUBLIC_RPC_PROVIDER_HOST ?? ''
export const ALCHEMY_KEY = process.env.EXPO_PUBLIC_RPC_PROVIDER_KEY ?? ''

/**
 * Public nodes by chain key, in the order of trial. EXPO_PUBLIC_EVM_NODES sets them, as in
 * {"ETH": ["https://node.example"]}; a chain it leaves out uses the node of the service.
 */
export const EVM_PUBLIC_RPC: Readonly<Record<string, string[]>> = {
  ...Object.fromEntries(Object.keys(ALCHEMY_EVM).map((key) => [key, [nodes.evm(key)]])),
  ...JSON.parse(process.env.EXPO_PUBLIC_EVM_NODES || '{}'),
}

/** The provider's address of one of its networks. */
export function providerUrl(network: string): string | undefined {
  return providerHost && ALCHEMY_KEY
    ? `https://${network}.${providerHost}/v2/${ALCHEMY_KEY}`
    : undefined
}

export function alchemyUrl(chainKey: string): string | undefined {
  const network = ALCHEMY_EVM[chainKey]
  return network && providerUrl(network)
}

function endpoints(chainKey: string): string[] {
  const last = alchemyUrl(chainKey) ?? getChain(chainKey)?.rpcUrl
  return [...(EVM_PUBLIC_RPC[chainKey] ?? []), ...(last ? [last] : [])]
}

/**
 * Asks the nodes of a chain one after the other and answers the first result, null included. Fails
 * with the last node's error when none has one. The time-out holds for each node.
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
