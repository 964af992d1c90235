/*
 * Wraps a local chain's JSON-RPC route in a viem client, so that callers can use viem's typed
 * calls without a network connection.
 */
import { createPublicClient, custom, type EIP1193RequestFn } from 'viem'
import { evmChains } from '../chains/catalogue'
import type { Service } from '../context'

/** Reads one of the local EVM chains through the same node address that wallets use. */
export function evmReader(service: Service, chain: string) {
  // `hasOwn` also rejects inherited names such as "constructor" before `chain` becomes part of the
  // URL.
  if (!Object.hasOwn(evmChains, chain)) return null
  const request = async ({ method, params }: { method: string; params?: unknown }) => {
    // Runs the route inside this process. The origin check still applies and answers 421 without
    // the app's own host.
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
  return createPublicClient({
    transport: custom({ request: request as EIP1193RequestFn }, { retryCount: 0 }),
  })
}
