import { Recovery, Wallet } from '../api/account'
import { sessionGuard } from '../api/sessionGuard'
import { readCache, writeCache } from '../platform/cache'
import { checkedAddresses } from './checkedAddresses'
import { mpc2, mpcPk, setActiveSignScheme } from './keys/bridge'
import { findUnsavedPhrases } from './seed/interruptedPhrase'
import { lastBalances } from './sessionBalances'
import { cacheKey } from './sessionCache'
import { noBalances, type SessionPart, type WalletRecord, type WalletsState } from './sessionState'

type KeysHere = Pick<WalletRecord, 'hasLocalShare' | 'signableFamilies' | 'keyAddresses'>

export const walletsPart: SessionPart<WalletsState> = (set, get) => {
  let loads = 0

  function change(walletIds: number[], fields: Partial<WalletRecord>) {
    const changed = <W extends WalletRecord | null>(wallet: W): W =>
      wallet && walletIds.includes(wallet.id) ? { ...wallet, ...fields } : wallet
    set(({ wallets, wallet }) => ({ wallets: wallets.map(changed), wallet: changed(wallet) }))
  }

  /** Makes these the wallets of the session, with the last known balances of the active one. */
  async function show(wallets: WalletRecord[], isSameSession: () => boolean) {
    const before = get().wallet?.id
    const activeId = await readCache<number>(cacheKey.activeWallet)
    const wallet = wallets.find(({ id }) => id === Number(activeId)) ?? wallets[0] ?? null
    const held = wallet ? await lastBalances(wallet.id) : noBalances
    if (!isSameSession()) return
    // The user has switched to another wallet meanwhile.
    if (get().wallet?.id !== before) return show(wallets, isSameSession)
    setActiveSignScheme(wallet?.scheme)
    // All at once: no wallet is ever seen with the balances of another.
    set({ wallets, wallet, ...held })
  }

  async function checkKeys(userId: number, wallet: WalletRecord, isWanted: () => boolean) {
    const { own, ...keys } = await findKeys(userId, wallet)
    // A private-key wallet may have further chains, whose keys are on another device. Of those that are
    // here, the service has nothing to say.
    const checked = own
      ? { addresses: { ...wallet.addresses, ...own } }
      : checkedAddresses({ ...wallet, ...keys })
    if (isWanted()) change([wallet.id], { ...keys, ...checked })
    return keys.hasLocalShare
  }

  function checkAllKeys(userId: number, isWanted: () => boolean) {
    for (const wallet of get().wallets) {
      // Without an answer it stays open whether the keys are here.
      checkKeys(userId, wallet, isWanted).catch(() => {})
    }
  }

  async function load() {
    const isSameSession = sessionGuard()
    const number = ++loads
    const { list: listed = [] } = await Wallet.list()
    if (!isSameSession()) return
    if (get().offline) set({ offline: false })

    const { user } = get()
    if (user) await writeCache(cacheKey.wallets(user.id), listed.map(withoutDeviceFields))
    const records = listed.map(toWalletRecord)
    const unwritten = user ? await findUnsavedPhrases(user.id, records) : []
    for (const walletId of unwritten) await get().markSeedPending(walletId)
    const { seedPending } = get()
    const wallets = records
      .map((wallet) => ({
        ...wallet,
        ...keysSeen(get().wallets.find(({ id }) => id === wallet.id)),
        seedBackupPending: wallet.scheme === 'privatekey' && seedPending.includes(wallet.id),
      }))
      .sort((a, b) => Number(b.scheme === 'dkls23_2of3') - Number(a.scheme === 'dkls23_2of3'))
    await show(wallets, isSameSession)
    if (!isSameSession()) return

    void get().refreshBalances()
    if (!user) return
    checkAllKeys(user.id, () => number === loads && isSameSession())
    mpc2.call('autoRestoreAll', { userId: user.id }).catch(() => {}) // the next load tries again
    if (wallets.length === 0) set({ recoveryPubkeySet: undefined })
    else void askForRecoveryKey(isSameSession)
  }

  async function askForRecoveryKey(isSameSession: () => boolean) {
    try {
      const { pubkey } = await Recovery.getPubkey()
      if (isSameSession()) set({ recoveryPubkeySet: Boolean(pubkey) })
    } catch {
      // What was known before still holds.
    }
  }

  return {
    wallet: null,
    wallets: [],

    async loadWallet() {
      const isSameSession = sessionGuard()
      try {
        await load()
      } catch {
        const { user, wallet } = get()
        if (!user) return
        // The wallets that are shown stay, and keys may have come for them.
        if (wallet) return checkAllKeys(user.id, isSameSession)
        await get().loadCachedWallets()
        if (!isSameSession()) return
        // An account whose wallets are unknown must not look like one without any.
        set({ offline: get().offline || true, ...(!get().wallet && { balancesStatus: 'failed' }) })
      }
    },

    async loadCachedWallets() {
      const isSameSession = sessionGuard()
      const number = loads
      const { user } = get()
      const cached = user && (await readCache<WalletRecord[]>(cacheKey.wallets(user.id)))
      if (user && cached?.length) {
        await show(cached.map(toWalletRecord), isSameSession)
        const isWanted = () => number === loads && isSameSession()
        if (isWanted()) checkAllKeys(user.id, isWanted)
      }
      return cached !== null
    },

    async ensureShareChecked(walletId) {
      const { wallets, wallet: active, user } = get()
      const wallet = wallets.find(({ id }) => id === walletId) ?? active
      if (wallet?.id !== walletId) return undefined
      // They may have come since nobody found any.
      if (wallet.hasLocalShare || !user) return wallet.hasLocalShare
      return checkKeys(user.id, wallet, sessionGuard()).catch(() => undefined)
    },

    async switchWallet(walletId) {
      const find = () => get().wallets.find(({ id }) => id === walletId)
      if (!find()) return
      await writeCache(cacheKey.activeWallet, walletId)
      const held = await lastBalances(walletId)
      const wallet = find()
      if (!wallet) return
      const { wallet: left, totalUsd, balancesStatus } = get()
      // The list was loaded before what is known of the wallet that is left.
      if (left && balancesStatus === 'loaded') change([left.id], { totalUsd })
      setActiveSignScheme(wallet.scheme)
      set({ wallet, ...held })
      await get().refreshBalances()
    },

    async renameWallet(walletId, name) {
      const label = name.trim()
      if (!label) return
      await Wallet.rename({ walletId, label })
      change([walletId], { label })
    },
  }
}

/** Ids and indexes may arrive as text. */
function toWalletRecord(listed: WalletRecord): WalletRecord {
  const index = listed.hd_index ?? listed.hdIndex
  return {
    ...withoutDeviceFields(listed),
    id: Number(listed.id),
    ...(index == null ? {} : { hd_index: Number(index) }),
  }
}

/** What was found here last holds until the keys have been looked at again: nothing on a screen jumps. */
const keysSeen = ({ hasLocalShare, signableFamilies, keyAddresses }: KeysHere = {}): KeysHere =>
  hasLocalShare === undefined ? {} : { hasLocalShare, signableFamilies, keyAddresses }

/** Whether this device holds the keys is asked anew each time, never remembered or believed. */
function withoutDeviceFields(wallet: WalletRecord): WalletRecord {
  const { hasLocalShare, signableFamilies, keyAddresses, seedBackupPending, ...listed } = wallet
  return listed
}

async function findKeys(
  userId: number,
  { id, scheme }: WalletRecord,
): Promise<KeysHere & { own?: Record<string, string> }> {
  const wallet = { userId, walletId: id }
  if (scheme !== 'privatekey') {
    const { complete, addresses } = await mpc2.call('hasLocalShares', wallet)
    return { hasLocalShare: complete, keyAddresses: addresses }
  }
  const { complete, families, addresses, own = {} } = await mpcPk.call('hasLocalShares', wallet)
  return { hasLocalShare: complete, signableFamilies: families, keyAddresses: addresses, own }
}
