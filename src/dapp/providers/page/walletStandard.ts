import type { Account } from './account'
import { createListeners, type Listener } from './listeners'
import VX_LOGO_DATA_URI from './logo.png?inline'

type Description = {
  publicKeyOf(address: string): Uint8Array
  chains: string[]
  features: string[]
}

/** A wallet as the Wallet Standard describes it, with what every one of ours can do. */
export function standardWallet(
  account: Account,
  { publicKeyOf, ...description }: Description,
  chains: string[],
  features: Record<string, Record<string, unknown>>,
) {
  const { walletName: name } = vxValues
  const icon = VX_LOGO_DATA_URI
  const listeners = createListeners()
  const accountsNow = () => {
    const { address } = account
    if (!address) return []
    return [{ address, publicKey: publicKeyOf(address), ...description, label: name, icon }]
  }

  const wallet = {
    version: '1.0.0',
    name,
    icon,
    chains,
    accounts: accountsNow(),
    features: {
      'standard:connect': {
        version: '1.0.0',
        async connect({ silent = false } = {}) {
          if (wallet.accounts.length === 0 && (await account.connect(silent))) {
            wallet.accounts = accountsNow()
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
  for (const [name, feature] of Object.entries(features)) {
    for (const [method, call] of Object.entries(feature)) {
      if (typeof call === 'function') feature[method] = checked(name, call as Method)
    }
  }
  return wallet

  /** What was made for another account or network would be signed for the wrong one. */
  function checked(name: string, call: Method): Method {
    return async (...inputs) => {
      for (const { account: asked, chain } of inputs) {
        if (asked && asked.address !== account.address) throw new Error(`${name}: unknown account`)
        if (chain && !description.chains.includes(chain)) throw new Error(`${name}: unknown chain`)
      }
      return call(...inputs)
    }
  }
}

type Input = { account?: { address?: string }; chain?: string }
type Method = (...inputs: Input[]) => Promise<unknown>

type Registry = { register(wallet: unknown): void }

/** The page may be ready for wallets already, or say so later. */
export function register(wallet: unknown) {
  const enter = (registry: Registry) => {
    try {
      registry.register(wallet)
    } catch {
      // The page's list of wallets refused; the other ways to the wallet stay.
    }
  }
  window.addEventListener('wallet-standard:app-ready', (event) =>
    enter((event as CustomEvent<Registry>).detail),
  )
  window.dispatchEvent(new CustomEvent('wallet-standard:register-wallet', { detail: enter }))
}
