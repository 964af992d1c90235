import { createPublicClient, custom, type EIP1193RequestFn } from 'viem'
import { evmChains } from '../chains/catalogue'
import type { Service } from '../context'

/** The way to one of the local EVM chains: the same node address that wallets use. */
export function evmTransport(service: Service, chain: string) {
  const request = async ({ method, params }: { method: string; params?: unknown }) => {
    const answer = await service.app.inject({
      method: 'POST',
      url: `/chain/evm/${chain}`,
      headers: { host: new URL(service.origin).host },
      payload: { jsonrpc: '2.0', id: 1, method, params },
    })
    const { result, error } = answer.json<{ result?: unknown; error?: { message: string } }>()
    if (error) throw new Error(error.message)
    return result
  }
  return custom({ request: request as EIP1193RequestFn }, { retryCount: 0 })
}

export function evmReader(service: Service, chain: string) {
  if (!Object.hasOwn(evmChains, chain)) return null
  return createPublicClient({ transport: evmTransport(service, chain), pollingInterval: 300 })
}
