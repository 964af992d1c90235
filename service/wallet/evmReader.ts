import { createPublicClient, custom, type EIP1193RequestFn, numberToHex } from 'viem'
import { callNode } from '../chains/askNode'
import { evmChains } from '../chains/catalogue'
import type { Service } from '../context'

/** Limits the gas of a call, because a malicious contract could return endless data. */
const TOKEN_GAS = numberToHex(300_000)

type Call = { method: string; params?: unknown }

/** Connects to a local EVM chain, through the same node URL as wallets. */
export function evmTransport(service: Service, chain: string, change = (call: Call) => call) {
  function request(call: Call) {
    const { method, params } = change(call)
    return callNode(service, `evm/${chain}`, method, params)
  }
  return custom({ request: request as EIP1193RequestFn }, { retryCount: 0 })
}

export function evmReader(service: Service, chain: string) {
  if (!Object.hasOwn(evmChains, chain)) return null
  return createPublicClient({ transport: evmTransport(service, chain), pollingInterval: 300 })
}

/** Calls untrusted contracts. */
export function tokenReader(service: Service, chain: string) {
  if (!Object.hasOwn(evmChains, chain)) return null
  const transport = evmTransport(service, chain, ({ method, params }) => {
    const [call, ...others] = params as [object, ...unknown[]]
    return { method, params: [{ ...call, gas: TOKEN_GAS }, ...others] }
  })
  return createPublicClient({ transport })
}
