/*
 * Builds the Ethereum provider and makes it known to the page as window.ethereum, as
 * web3.currentProvider and through EIP-6963 events. The request methods, old and new, all end in
 * ask(), which sends them over the 'evm' channel. Events take a separate path: __vxEmit reaches
 * the same listeners that the page adds with on().
 */
import type { AiIntent } from '../../protocol'
import { knownAddress } from './account'
import { openChannel } from './channel'
import { expose } from './expose'
import { createListeners, type Listener } from './listeners'
import VX_LOGO_DATA_URI from './logo.png?inline'
import { randomUuid } from './randomUuid'

type Request = { method: string; params?: unknown; vxIntent?: AiIntent }
type Payload = Request & { id?: unknown }

export function evm() {
  const { chainId, walletName, rdns } = vxValues
  const listeners = createListeners()
  const post = openChannel('evm')
  // Fills in an empty list and null, so that the message has both fields even if the site omits
  // them.
  const ask = (method: string, params?: unknown, intent?: AiIntent) =>
    post(method, params ?? [], intent ?? null)

  // The address and network fields are computed once at page load. A chainId of 56 gives '0x38'
  // here and '56' as networkVersion.
  const provider = {
    isMetaMask: true,
    isVexley: true,
    _metamask: { isUnlocked: async () => true },
    selectedAddress: knownAddress('evm').toLowerCase() || null,
    chainId: `0x${chainId.toString(16)}`,
    networkVersion: String(chainId),
    isConnected: () => true,
    request: ({ method, params, vxIntent }: Request) => ask(method, params, vxIntent),
    enable: () => ask('eth_requestAccounts'),
    // Accepts a method name with parameters, or a whole payload. Both forms resolve to the bare
    // result, without a JSON-RPC envelope.
    send(call: string | Payload, params?: unknown) {
      if (typeof call === 'string') return ask(call, params)
      if (call && typeof call === 'object' && call.method) return ask(call.method, call.params)
      return Promise.reject('bad send')
    },
    /** Some sites pass an array, or expect a promise. */
    sendAsync(payload: Payload | Payload[], callback?: (error: unknown, answer?: unknown) => void) {
      const send = async ({ id, method, params }: Payload) => {
        return { id, jsonrpc: '2.0', result: await ask(method, params) }
      }
      // A batch starts all its calls at once and keeps their order in the answer. One failed call
      // rejects the whole batch.
      const answer = Array.isArray(payload) ? Promise.all(payload.map(send)) : send(payload)
      if (!callback) return answer
      // On failure, the callback gets the error as its first argument.
      answer.then((response) => callback(null, response), callback)
      return undefined
    },
    on(event: string, listener: Listener) {
      listeners.add(event, listener)
      return provider
    },
    removeListener(event: string, listener: Listener) {
      listeners.remove(event, listener)
      return provider
    },
    removeAllListeners() {
      listeners.clear()
      return provider
    },
  }

  expose('ethereum', provider)
  Object.assign(window, { web3: { currentProvider: provider }, __vxEmit: listeners.emit })
  // Deferred, because the page can't have added a listener while this function is still running.
  setTimeout(() => listeners.emit('connect', { chainId: provider.chainId }))
  window.dispatchEvent(new Event('ethereum#initialized'))

  // Announces the provider (EIP-6963). Repeats this for sites that add their listener late.
  const info = { uuid: randomUuid(), name: walletName, icon: VX_LOGO_DATA_URI, rdns }
  // Repeated announcements share one info object, so the UUID stays the same and sites can
  // recognize the repeats.
  const announce = () => {
    const detail = Object.freeze({ info, provider })
    window.dispatchEvent(new CustomEvent('eip6963:announceProvider', { detail }))
  }
  window.addEventListener('eip6963:requestProvider', announce)
  announce()
  for (const delayMs of [100, 500, 1500]) setTimeout(announce, delayMs)
}
