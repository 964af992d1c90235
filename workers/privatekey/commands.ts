import { generateMnemonic } from '@scure/bip39'
import { wordlist } from '@scure/bip39/wordlists/english.js'
import type { Commands } from '../host'
import { type ListedWallet, listWallets } from '../listWallets'
import type { Signer } from '../signer'
import type { WalletArgs } from '../signing/args'
import { askOwner } from '../signing/askOwner'
import { signingCommands } from '../signing/commands'
import { type AddressKey, exportedKey, keysOfPhrase, keysOfPrivateKey, tidyPhrase } from './derive'
import { keySigner } from './keySigner'
import { addKeys, dropKeys, type LocalKeys, loadKeys, saveKeys } from './keyStore'
import { publicPart, register } from './registration'

type Wallet = { userId: number; walletId: number }
type Secret = { kind: 'mnemonic' | 'privatekey'; secret: string; chain?: string }

/** The prompt of this page is not translated, so it leaves the words to the app. */
const REASON = ''

const keysOf = ({ kind, secret, chain = 'EVM' }: Secret) =>
  kind === 'mnemonic' ? keysOfPhrase(secret) : keysOfPrivateKey(secret, chain)

async function signerFor({ userId, walletId, wallet }: WalletArgs): Promise<Signer> {
  const stored = await loadKeys(userId, walletId ?? wallet?.id ?? 0)
  if (!stored) throw new Error('本设备没有该钱包的私钥')
  return keySigner(stored.keys)
}

const makeWallet = (userId: number, label: string | undefined, keys: LocalKeys) =>
  register(keys.keys, { label }, (walletId) => addKeys(userId, walletId, keys))

const isSame = (a: { address: string }, b: { address: string }) =>
  a.address.toLowerCase() === b.address.toLowerCase()

/** An import may add to a wallet what that wallet has, or has nothing of; it never replaces. */
function joins({ addressList }: ListedWallet, key: AddressKey): boolean {
  const family = addressList.filter(({ family }) => family === key.family)
  return family.length === 0 || family.some((own) => isSame(own, key))
}

/**
 * Whoever holds the phone for a moment could add a wallet whose phrase they know, and wait for money to
 * come. The first wallet of an account takes nobody's place.
 */
async function askOwnerOfOthers() {
  if ((await listWallets()).length > 0) await askOwner(REASON)
}

export const privateKeyCommands = {
  ...signingCommands(signerFor, { reason: REASON }),

  async createLocalWallet({ userId, label }: { userId: number; label?: string }) {
    await askOwnerOfOthers()
    const phrase = generateMnemonic(wordlist)
    // One address per chain; the other kinds of address are there for imports.
    const keys = keysOfPhrase(phrase).filter(
      ({ subtype }) => !subtype || ['sol_0_0', 'p2wpkh', 'p2tr'].includes(subtype),
    )
    const walletId = await makeWallet(userId, label, { phrase, keys })
    return { walletId, mnemonic: phrase }
  },

  async importDiscover(secret: Secret) {
    return { candidates: keysOf(secret).map(publicPart) }
  },

  async importCommit(
    args: Secret & {
      userId: number
      label?: string
      selected: { address: string }[]
      mergeWalletId?: number
    },
  ) {
    const { userId, mergeWalletId } = args
    const chosen = new Set(args.selected.map(({ address }) => address))
    const keys = keysOf(args).filter(({ address }) => chosen.has(address))
    if (keys.length === 0) throw new Error('请选择至少一个地址')
    await askOwnerOfOthers()
    const phrase = args.kind === 'mnemonic' ? tidyPhrase(args.secret) : undefined
    if (mergeWalletId === undefined || mergeWalletId === null) {
      return { walletId: await makeWallet(userId, args.label, { phrase, keys }), merged: false }
    }
    const target = (await listWallets()).find(({ id }) => id === mergeWalletId)
    if (!target) throw new Error('找不到这个钱包')
    const joining = keys.filter((key) => joins(target, key))
    if (joining.length === 0) throw new Error('这些地址不属于所选钱包')
    await register(joining, { walletId: mergeWalletId })
    const held = await loadKeys(userId, mergeWalletId)
    const kept = (held?.keys ?? []).filter((key) => !joining.some((one) => isSame(one, key)))
    // A phrase that is shown for a wallet must, written down, bring all of it back.
    const all = keysOf(args)
    const bringsAll = target.addressList.every((own) => all.some((key) => isSame(own, key)))
    await saveKeys(userId, mergeWalletId, {
      phrase: held?.phrase ?? (bringsAll ? phrase : undefined),
      keys: [...kept, ...joining],
    })
    return { walletId: mergeWalletId, merged: true }
  },

  /** What a deleted account left on this device goes on in its owner's next one. */
  async adoptWallets(args: {
    userId: number
    formerId: number
    wallets: { id: number; label: string }[]
  }) {
    const { userId, formerId, wallets } = args
    await askOwner(REASON)
    const adopted: { from: number; to: number }[] = []
    for (const { id, label } of wallets) {
      const keys = await loadKeys(formerId, id)
      if (!keys) continue
      adopted.push({ from: id, to: await makeWallet(userId, label, keys) })
      await dropKeys(formerId, id)
    }
    return { adopted }
  },

  async hasLocalShares({ userId, walletId }: Wallet) {
    const keys = (await loadKeys(userId, walletId))?.keys ?? []
    const families = keys.map(({ family }) => (family === 'BTC_TR' ? 'BTC' : family))
    return {
      // A wallet with the keys of some chains can be used on those.
      complete: keys.length > 0,
      families: [...new Set(families)],
      addresses: keys.map(({ address }) => address),
      /** Those that it pays and signs with, by family. */
      own: keySigner(keys).addresses,
    }
  },

  async exportMnemonic({ userId, walletId }: Wallet) {
    const stored = await loadKeys(userId, walletId)
    if (!stored) return { reason: 'RECOVER_REQUIRED' }
    if (!stored.phrase) return { reason: 'NO_MNEMONIC' }
    await askOwner(REASON)
    return { mnemonic: stored.phrase }
  },

  async exportPrivateKeys({ userId, walletId }: Wallet) {
    const stored = await loadKeys(userId, walletId)
    if (!stored) return { reason: 'RECOVER_REQUIRED' }
    await askOwner(REASON)
    return { keys: stored.keys.map(exportedKey) }
  },

  /** Proves the addresses whose keys are here; those of other devices stay unproven. */
  async reproveAllPk({ userId }: { userId: number }) {
    await askOwner(REASON)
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
