import { createPublicClient, custom, type EIP1193RequestFn } from 'viem'
import { callNode } from '../chains/askNode'
import { evmChains } from '../chains/catalogue'
import type { Service } from '../context'

/** The way to one of the local EVM chains: the same node address that wallets use. */
export function evmTransport(service: Service, chain: string) {
  const request = ({ method, params }: { method: string; params?: unknown }) =>
    callNode(service, `evm/${chain}`, method, params)
  return custom({ request: request as EIP1193RequestFn }, { retryCount: 0 })
}

export function evmReader(service: Service, chain: string) {
  if (!Object.hasOwn(evmChains, chain)) return null
  return createPublicClient({ transport: evmTransport(service, chain), pollingInterval: 300 })
}
