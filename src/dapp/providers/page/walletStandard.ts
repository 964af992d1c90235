/*
 * Turns an account and the signing methods of one chain family into a Wallet Standard wallet, and
 * makes such a wallet known to the page. `standardWallet` adds connecting and change events, and
 * wraps the family's methods so that inputs are checked before a method runs. The wallet's
 * `accounts` list is a snapshot that `connect` refreshes, whereas the checks read the account's
 * current address.
 */
import type { Account } from './account'
import { createListeners, type Listener } from './listeners'
import VX_LOGO_DATA_URI from './logo.png?inline'

/**
 * `publicKeyOf` is split off below, and the other fields are copied into the account that sites
 * see. `chains` is also the list that requests are checked against.
 */
type Description = {
  publicKeyOf(address: string): Uint8Array
  chains: string[]
  features: string[]
}

/** Builds a wallet for the Wallet Standard, with the methods that all chains share. */
export function standardWallet(
  account: Account,
  { publicKeyOf, ...description }: Description,
  chains: string[],
  features: Record<string, Record<string, unknown>>,
) {
  // `vxValues` is the parameter of the function that `providerScript` wraps around this code.
  const { walletName: name } = vxValues
  const icon = VX_LOGO_DATA_URI
  const listeners = createListeners()
  const currentAccounts = () => {
    const { address } = account
    if (!address) return []
    return [{ address, publicKey: publicKeyOf(address), ...description, label: name, icon }]
  }

  const wallet = {
    version: '1.0.0',
    name,
    icon,
    chains,
    accounts: currentAccounts(),
    features: {
      'standard:connect': {
        version: '1.0.0',
        // Asks the account only while the list is empty, so a repeated call returns the same list
        // without another event. If the account reports no success, the call still resolves, with
        // an empty list.
        async connect({ silent = false } = {}) {
          if (wallet.accounts.length === 0 && (await account.connect(silent))) {
            wallet.accounts = currentAccounts()
            listeners.emit('change', { accounts: wallet.accounts })
          }
          return { accounts: wallet.accounts }
        },
      },
      'standard:disconnect': { version: '1.0.0', disconnect: async () => {} },
      'standard:events': {
        version: '1.0.0',
        on(event: string, listener: Listener) {
          listeners.add(event, listener)
          return () => listeners.remove(event, listener)
        },
      },
      ...features,
    },
  }
  // Replaces the methods in place. `wallet.features` holds the same feature objects, so sites get
  // the checked versions. Other fields, such as `version`, stay as they are.
  for (const [name, feature] of Object.entries(features)) {
    for (const [method, call] of Object.entries(feature)) {
      if (typeof call === 'function') feature[method] = withChecks(name, call as Method)
    }
  }
  return wallet

  /** Rejects requests for another account or network, which would be signed with the wrong one. */
  function withChecks(name: string, call: Method): Method {
    return async (...inputs) => {
      // A missing account or chain isn't checked. The loop ends before `call` runs, so one bad
      // input stops the whole batch. With `sui:mainnet` as the only chain, an input for
      // `sui:testnet` is rejected as an unknown chain.
      for (const { account: requested, chain } of inputs) {
        if (requested && requested.address !== account.address)
          throw new Error(`${name}: unknown account`)
        if (chain && !description.chains.includes(chain)) throw new Error(`${name}: unknown chain`)
      }
      return call(...inputs)
    }
  }
}

type Input = { account?: { address?: string }; chain?: string }
type Method = (...inputs: Input[]) => Promise<unknown>

type Registry = { register(wallet: unknown): void }

/** Registers a wallet. The page may start listening before or after this. */
export function register(wallet: unknown) {
  const addTo = (registry: Registry) => {
    try {
      registry.register(wallet)
    } catch {
      // Ignored, because the page can still use the globals.
    }
  }
  window.addEventListener('wallet-standard:app-ready', (event) =>
    addTo((event as CustomEvent<Registry>).detail),
  )
  // A page that is already listening receives `addTo` here and calls it with its registry. A page
  // that loads later sends its registry in the event above.
  window.dispatchEvent(new CustomEvent('wallet-standard:register-wallet', { detail: addTo }))
}
