import { Recovery, Wallet } from '../api/account'
import { sessionGuard } from '../api/sessionGuard'
import { readCache, writeCache } from '../platform/cache'
import { checkedAddresses } from './checkedAddresses'
import { mpc2, mpcPk, setActiveSignScheme } from './keys/bridge'
import { findUnsavedPhrases } from './seed/interruptedPhrase'
import { lastBalances } from './sessionBalances'
import { cacheKey } from './sessionCache'
import { noBalances, type SessionPart, type WalletRecord, type WalletsState } from './sessionState'

type KeyInfo = Pick<WalletRecord, 'hasLocalShare' | 'signableFamilies' | 'keyAddresses'>

export const walletsPart: SessionPart<WalletsState> = (set, get) => {
  let loadCount = 0

  function updateWallets(walletIds: number[], fields: Partial<WalletRecord>) {
    const updated = <W extends WalletRecord | null>(wallet: W): W =>
      wallet && walletIds.includes(wallet.id) ? { ...wallet, ...fields } : wallet
    set(({ wallets, wallet }) => ({ wallets: wallets.map(updated), wallet: updated(wallet) }))
  }

  /** Shows the wallets, with the cached balances of the active one. */
  async function show(wallets: WalletRecord[], isSameSession: () => boolean) {
    const previousId = get().wallet?.id
    const activeId = await readCache<number>(cacheKey.activeWallet)
    const wallet = wallets.find(({ id }) => id === Number(activeId)) ?? wallets[0] ?? null
    const cachedBalances = wallet ? await lastBalances(wallet.id) : noBalances
    if (!isSameSession()) return
    // The user has switched to another wallet in the meantime.
    if (get().wallet?.id !== previousId) return show(wallets, isSameSession)
    setActiveSignScheme(wallet?.scheme)
    // In one update, so that no wallet appears with the balances of another.
    set({ wallets, wallet, ...cachedBalances })
  }

  async function checkKeys(userId: number, wallet: WalletRecord, isCurrent: () => boolean) {
    const { own, ...keys } = await findKeys(userId, wallet)
    // A private-key wallet can have more chains, with keys on another device. For the keys on this one, don't
    // trust the addresses of the service.
    const checked = own
      ? { addresses: { ...wallet.addresses, ...own } }
      : checkedAddresses({ ...wallet, ...keys })
    if (isCurrent()) updateWallets([wallet.id], { ...keys, ...checked })
    return keys.hasLocalShare
  }

  function checkAllKeys(userId: number, isCurrent: () => boolean) {
    for (const wallet of get().wallets) {
      // If the check fails, the status stays unknown.
      checkKeys(userId, wallet, isCurrent).catch(() => {})
    }
  }

  async function load() {
    const isSameSession = sessionGuard()
    const number = ++loadCount
    const { list: listed = [] } = await Wallet.list()
    if (!isSameSession()) return
    if (get().offline) set({ offline: false })

    const { user } = get()
    if (user) await writeCache(cacheKey.wallets(user.id), listed.map(withoutDeviceFields))
    const records = listed.map(toWalletRecord)
    const unsavedPhrases = user ? await findUnsavedPhrases(user.id, records) : []
    for (const walletId of unsavedPhrases) await get().markSeedPending(walletId)
    const { seedPending } = get()
    const wallets = records
      .map((wallet) => ({
        ...wallet,
        ...lastKeys(get().wallets.find(({ id }) => id === wallet.id)),
        seedBackupPending: wallet.scheme === 'privatekey' && seedPending.includes(wallet.id),
      }))
      .sort((a, b) => Number(b.scheme === 'dkls23_2of3') - Number(a.scheme === 'dkls23_2of3'))
    await show(wallets, isSameSession)
    if (!isSameSession()) return

    void get().refreshBalances()
    if (!user) return
    checkAllKeys(user.id, () => number === loadCount && isSameSession())
    mpc2.call('autoRestoreAll', { userId: user.id }).catch(() => {}) // the next load retries
    if (wallets.length === 0) set({ recoveryPubkeySet: undefined })
    else void loadRecoveryPubkey(isSameSession)
  }

  async function loadRecoveryPubkey(isSameSession: () => boolean) {
    try {
      const { pubkey } = await Recovery.getPubkey()
      if (isSameSession()) set({ recoveryPubkeySet: Boolean(pubkey) })
    } catch {
      // Keep the last known value.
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
        // Keep the visible wallets, but check again whether their keys are on this device.
        if (wallet) return checkAllKeys(user.id, isSameSession)
        await get().loadCachedWallets()
        if (!isSameSession()) return
        // Otherwise the account would look as if it had no wallet.
        set({ offline: get().offline || true, ...(!get().wallet && { balancesStatus: 'failed' }) })
      }
    },

    async loadCachedWallets() {
      const isSameSession = sessionGuard()
      const number = loadCount
      const { user } = get()
      const cached = user && (await readCache<WalletRecord[]>(cacheKey.wallets(user.id)))
      if (user && cached?.length) {
        await show(cached.map(toWalletRecord), isSameSession)
        const isCurrent = () => number === loadCount && isSameSession()
        if (isCurrent()) checkAllKeys(user.id, isCurrent)
      }
      return cached !== null
    },

    async ensureShareChecked(walletId) {
      const { wallets, wallet: active, user } = get()
      const wallet = wallets.find(({ id }) => id === walletId) ?? active
      if (wallet?.id !== walletId) return undefined
      // If they were missing before, they may have arrived since.
      if (wallet.hasLocalShare || !user) return wallet.hasLocalShare
      return checkKeys(user.id, wallet, sessionGuard()).catch(() => undefined)
    },

    async switchWallet(walletId) {
      const find = () => get().wallets.find(({ id }) => id === walletId)
      if (!find()) return
      await writeCache(cacheKey.activeWallet, walletId)
      const cachedBalances = await lastBalances(walletId)
      const wallet = find()
      if (!wallet) return
      const { wallet: previous, totalUsd, balancesStatus } = get()
      // The wallet list still shows an older total for the previous wallet.
      if (previous && balancesStatus === 'loaded') updateWallets([previous.id], { totalUsd })
      setActiveSignScheme(wallet.scheme)
      set({ wallet, ...cachedBalances })
      await get().refreshBalances()
    },

    async renameWallet(walletId, name) {
      const label = name.trim()
      if (!label) return
      await Wallet.rename({ walletId, label })
      updateWallets([walletId], { label })
    },
  }
}

/** Converts IDs and indexes, which some services send as strings. */
function toWalletRecord(listed: WalletRecord): WalletRecord {
  const index = listed.hd_index ?? listed.hdIndex
  return {
    ...withoutDeviceFields(listed),
    id: Number(listed.id),
    ...(index == null ? {} : { hd_index: Number(index) }),
  }
}

/** Keeps the last status until the keys have been checked again, so that the screen doesn't flicker. */
const lastKeys = ({ hasLocalShare, signableFamilies, keyAddresses }: KeyInfo = {}): KeyInfo =>
  hasLocalShare === undefined ? {} : { hasLocalShare, signableFamilies, keyAddresses }

/** These fields come from the key page only, never from the service or a cache. */
function withoutDeviceFields(wallet: WalletRecord): WalletRecord {
  const { hasLocalShare, signableFamilies, keyAddresses, seedBackupPending, ...listed } = wallet
  return listed
}

async function findKeys(
  userId: number,
  { id, scheme }: WalletRecord,
): Promise<KeyInfo & { own?: Record<string, string> }> {
  const wallet = { userId, walletId: id }
  if (scheme !== 'privatekey') {
    const { complete, addresses } = await mpc2.call('hasLocalShares', wallet)
    return { hasLocalShare: complete, keyAddresses: addresses }
  }
  const { complete, families, addresses, own = {} } = await mpcPk.call('hasLocalShares', wallet)
  return { hasLocalShare: complete, signableFamilies: families, keyAddresses: addresses, own }
}
