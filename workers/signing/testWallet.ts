import { vi } from 'vitest'
import { testChains } from '../../service/chains/testService'
import { postJson } from '../chains/node'
import { startRun } from '../host'
import { keysOfPhrase } from '../privatekey/derive'
import { keySigner } from '../privatekey/keySigner'
import { signingCommands } from './commands'

type Addresses = Record<'EVM' | 'TRX' | 'SOL' | 'BTC' | 'BTC_TR' | 'SUI', string>

export const keys = keysOfPhrase(`${'test '.repeat(11)}junk`)
export const signer = keySigner(keys)
export const own = signer.addresses as Addresses
export const friend = keySigner(keysOfPhrase(`${'abandon '.repeat(11)}about`))
  .addresses as Addresses

/** The wallet as commands name it. */
export const wallet = { userId: 1, walletId: 7 }

export const device = { authenticate: async (_reason: string) => 'ok' }
vi.stubGlobal('__VX_NATIVE_BIOMETRIC__', device)
/** The device's storage, which survives the end of the app. */
export const items = new Map<string, string>()
vi.stubGlobal('__VX_NATIVE_KEYSTORE__', {
  get: async (key: string) => items.get(key) ?? null,
  async set(key: string, value: string) {
    if (!key.startsWith('pk:')) throw new Error('forbidden key') // like the page for private keys
    items.set(key, value)
  },
  remove: async (key: string) => void items.delete(key),
})

/** Starts separate chains with funds for the wallet above. */
export async function testWallet() {
  const chains = await testChains()
  const at = (path: string) => `${chains.url}/chain/${path}`
  const nodes = {
    evm: (chain: string) => at(`evm/${chain}`),
    tron: at('tron'),
    solana: at('sol'),
    sui: at('sui'),
    bitcoin: at('btc'),
  }
  const realFetch = globalThis.fetch
  vi.stubGlobal('localStorage', { getItem: () => 'token' })
  // The service knows the state of every transaction, whatever a node says.
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    const [path = '', query] = String(url).split('?')
    if (!path.endsWith('/tx/status')) return realFetch(url, init)
    const { chain = '', hash = '' } = Object.fromEntries(new URLSearchParams(query))
    return Response.json(await chains.status(chain, hash))
  })
  const commands = signingCommands(async () => signer, { nodes })

  /** The local Sui node recognizes queries by their names. */
  async function askSui(name: string, variables: object) {
    // biome-ignore lint/suspicious/noExplicitAny: tests alter answers as they come
    type Answer = { data: any; errors?: { message: string }[] }
    const { data, errors } = await postJson<Answer>(nodes.sui, {
      query: `query ${name}`,
      variables,
    })
    if (errors) throw new Error(errors[0]?.message)
    return data
  }

  type Send = Parameters<typeof commands.send>[0]
  /** Returns the hash of a sent payment, which may be unconfirmed. */
  async function pay(
    chain: string,
    token: string,
    to: string,
    amount: string,
    options: Partial<Send> = {},
  ) {
    const { txHash } = await commands.send(
      { ...wallet, chain, token, to, amount, fee: 100, ...options },
      startRun('send'),
    )
    return txHash
  }

  return {
    chains,
    nodes,
    signer,
    commands,
    pay,
    askSui,
    /** Returns the wallet's coins of one type. */
    async suiCoins(owner: string, type = '0x2::sui::SUI'): Promise<{ address: string }[]> {
      const variables = { owner, type: `0x2::coin::Coin<${type}>` }
      return (await askSui('getCoins', variables)).address.objects.nodes
    },
    /** Waits until a payment is confirmed. */
    async payAndSettle(...payment: Parameters<typeof pay>) {
      const [chain] = payment
      const { status } = await chains.settled(chain, await pay(...payment))
      if (status !== 'confirmed') throw new Error(`${chain} payment ${status}`)
    },
  }
}
