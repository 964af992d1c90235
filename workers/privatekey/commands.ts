import { generateMnemonic } from '@scure/bip39'
import { wordlist } from '@scure/bip39/wordlists/english.js'
import { isTronUsed } from '../chains/tron'
import type { Commands } from '../host'
import { listWallets } from '../listWallets'
import { nodes } from '../nodes'
import type { Signer } from '../signer'
import type { WalletArgs } from '../signing/args'
import { authenticateOwner } from '../signing/authenticateOwner'
import { signingCommands } from '../signing/commands'
import { exportedKey, keysOfPhrase, keysOfPrivateKey, tidyPhrase } from './derive'
import { keySigner } from './keySigner'
import { addKeys, type LocalKeys, loadKeys, saveKeys } from './keyStore'
import { type Chosen, mergeTarget } from './mergeTarget'
import { publicPart, register } from './registration'

type Wallet = { userId: number; walletId: number }
export type ImportSource = {
  kind: 'mnemonic' | 'privatekey'
  /** A recovery phrase or private key. */
  secret: string
  /** Only for private keys: "EVM" or "SOL". */
  chain?: string
}
type Import = ImportSource & { selected: Chosen[] }

/** The app fills in the translated text of the prompt. */
const REASON = ''

const keysOf = ({ kind, secret, chain = 'EVM' }: ImportSource) =>
  kind === 'mnemonic' ? keysOfPhrase(secret) : keysOfPrivateKey(secret, chain)

async function signerFor({ userId, walletId, wallet }: WalletArgs): Promise<Signer> {
  const stored = await loadKeys(userId, walletId ?? wallet?.id ?? 0)
  if (!stored) throw new Error('本设备没有该钱包的私钥')
  return keySigner(stored.keys)
}

const makeWallet = (userId: number, label: string | undefined, keys: LocalKeys) =>
  register(keys.keys, { label }, (walletId) => addKeys(userId, walletId, keys))

async function targetOf(args: Import, walletId?: number) {
  const wallets = (await listWallets()).filter(({ id }) => id === (walletId ?? id))
  // The app doesn't check Tron addresses, which private keys rarely use.
  const chosen = args.selected.map(async (selected) =>
    selected.family === 'TRX'
      ? { ...selected, used: await isTronUsed(nodes.tron, selected.address) }
      : selected,
  )
  const isPhrase = args.kind === 'mnemonic'
  return mergeTarget(wallets, { all: keysOf(args), chosen: await Promise.all(chosen), isPhrase })
}

/**
 * Prevents somebody who holds the unlocked phone from adding a wallet whose phrase they know, to receive the
 * owner's money. Not needed for the first wallet, or if the app has just asked for the passkey.
 */
async function authenticateForNewWallet(isConfirmed = false) {
  if (!isConfirmed && (await listWallets()).length > 0) await authenticateOwner(REASON)
}

type NewWallet = { userId: number; label?: string; isConfirmed?: boolean }

export const privateKeyCommands = {
  ...signingCommands(signerFor, { reason: REASON }),

  async createLocalWallet({ userId, label, isConfirmed }: NewWallet) {
    await authenticateForNewWallet(isConfirmed)
    const phrase = generateMnemonic(wordlist)
    // Uses one address for each chain. The other address types exist for imports only.
    const keys = keysOfPhrase(phrase).filter(
      ({ subtype }) => !subtype || ['sol_0_0', 'p2wpkh', 'p2tr'].includes(subtype),
    )
    const walletId = await makeWallet(userId, label, { phrase, keys })
    return { walletId, mnemonic: phrase }
  },

  async importDiscover(secret: ImportSource) {
    return { candidates: keysOf(secret).map(publicPart) }
  },

  /** Returns the existing wallet to which an import belongs, or null. */
  async importTarget(args: Import) {
    const target = await targetOf(args)
    if (!target) return null
    const { wallet, joining, isWhole } = target
    return { walletId: wallet.id, joining: joining.map(publicPart), isWhole }
  },

  async importCommit(args: Import & NewWallet & { mergeWalletId?: number }) {
    const { userId, mergeWalletId } = args
    const chosen = new Set(args.selected.map(({ address }) => address))
    const keys = keysOf(args).filter(({ address }) => chosen.has(address))
    if (keys.length === 0) throw new Error('请选择至少一个地址')
    await authenticateForNewWallet(args.isConfirmed)
    const phrase = args.kind === 'mnemonic' ? tidyPhrase(args.secret) : undefined
    if (mergeWalletId === undefined || mergeWalletId === null) {
      return { walletId: await makeWallet(userId, args.label, { phrase, keys }), merged: false }
    }
    const target = await targetOf(args, mergeWalletId)
    if (!target) throw new Error('这些地址不属于所选钱包')
    const { wallet, joining, isWhole } = target
    await register(joining, { walletId: mergeWalletId })
    const stored = await loadKeys(userId, mergeWalletId)
    const joinedAddresses = new Set(joining.map(({ address }) => address))
    const otherKeys = (stored?.keys ?? []).filter(({ address }) => !joinedAddresses.has(address))
    // The first address of a chain is its main address. Use the same order on every phone.
    const order = wallet.addressList.map(({ address }) => address)
    const placeOf = ({ address }: { address: string }) =>
      order.includes(address) ? order.indexOf(address) : order.length
    await saveKeys(userId, mergeWalletId, {
      // Store the phrase only if it restores the whole wallet.
      phrase: stored?.phrase ?? (isWhole ? phrase : undefined),
      keys: [...otherKeys, ...joining].sort((a, b) => placeOf(a) - placeOf(b)),
    })
    return { walletId: mergeWalletId, merged: true }
  },

  async hasLocalShares({ userId, walletId }: Wallet) {
    const keys = (await loadKeys(userId, walletId))?.keys ?? []
    const families = keys.map(({ family }) => (family === 'BTC_TR' ? 'BTC' : family))
    return {
      // The wallet can be used on the chains whose keys exist.
      complete: keys.length > 0,
      families: [...new Set(families)],
      addresses: keys.map(({ address }) => address),
      /** The main addresses by chain family, which send payments and sign. */
      own: keySigner(keys).addresses,
    }
  },

  async exportMnemonic({ userId, walletId }: Wallet) {
    const stored = await loadKeys(userId, walletId)
    if (!stored) return { reason: 'RECOVER_REQUIRED' }
    if (!stored.phrase) return { reason: 'NO_MNEMONIC' }
    await authenticateOwner(REASON)
    return { mnemonic: stored.phrase }
  },

  async exportPrivateKeys({ userId, walletId }: Wallet) {
    const stored = await loadKeys(userId, walletId)
    if (!stored) return { reason: 'RECOVER_REQUIRED' }
    await authenticateOwner(REASON)
    return { keys: stored.keys.map(exportedKey) }
  },

  /** Proves all addresses with a key on this device. */
  async reproveAllPk({ userId }: { userId: number }) {
    await authenticateOwner(REASON)
    for (const { id, scheme } of await listWallets()) {
      const stored = scheme === 'privatekey' ? await loadKeys(userId, id) : null
      if (stored) await register(stored.keys, { walletId: id })
    }
    return null
  },

  async wcPair() {
    throw new Error('私钥钱包不支持 WalletConnect,请先切换到其他钱包')
  },
  async wcSessions() {
    return []
  },
} satisfies Commands
