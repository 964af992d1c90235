import { keyPageFailure } from '../../workers/failures'
import { Recovery, Wallet } from '../api/account'
import { sessionGuard } from '../api/sessionGuard'
import { translated } from '../i18n/i18n'
import { dropCache, readCache, writeCache } from '../platform/cache'
import { whenAppVisible } from '../platform/useAppLock'
import { askToConfirm } from '../ui/dialogs'
import { trustContacts } from '../wallet/contacts/trustedAddresses'
import { backupResult } from './backupResult'
import { mpc2, mpcPk } from './keys/bridge'
import { NoLocalPasskeyError } from './NoLocalPasskeyError'
import { recentProof } from './proof/recentProof'
import { markPhraseStarted } from './seed/interruptedPhrase'
import { cacheKey } from './sessionCache'
import type { BackupReport, CustodyState, SessionPart, WalletRecord } from './sessionState'

/** Long enough to choose among the addresses of an import. */
const CONFIRMATION_LIFE_MS = 2 * 60_000

export const custodyPart: SessionPart<CustodyState> = (set, get) => {
  function signedInUser() {
    const { user } = get()
    if (!user) throw new Error('未登录')
    return user
  }

  /**
   * Keys of one's own need no passkey where the account has none: whoever lost the phone that had it
   * could else never bring a phrase back.
   */
  async function keyOwner() {
    const { email } = signedInUser()
    const known = (await readCache<string[]>(cacheKey.passkeyEmails)) ?? []
    return known.includes(email.toLowerCase()) ? get().ensurePasskeySession() : signedInUser()
  }

  /** When the passkey's prompt last confirmed the owner. The next private-key wallet needs no second prompt. */
  let ownerConfirmedAt = 0

  function consumeConfirmation() {
    const isConfirmed = Date.now() - ownerConfirmedAt < CONFIRMATION_LIFE_MS
    ownerConfirmedAt = 0
    return isConfirmed
  }

  let codesSeen = 0

  /** The wallet that is being made becomes the active one, and its recovery code is shown. */
  async function take(userId: number, making: Promise<MadeWallet>, isSignUp = false) {
    const before = get().wallets.map(({ id }) => id)
    // The last answer can come too late, or never: whoever tried again would have two wallets.
    const made: MadeWallet = await making.catch(async (failure) => {
      await get().loadWallet()
      for (const { id } of get().wallets) {
        if (!before.includes(id) && (await get().ensureShareChecked(id))) return { walletId: id }
      }
      throw failure
    })
    // Somebody else has signed in meanwhile. The owner is reminded at the next sign-in.
    if (get().user?.id !== userId) return made
    await writeCache(cacheKey.activeWallet, made.walletId)
    if (made.recoveryCode) get().setPendingShowCode(made.recoveryCode, isSignUp)
    // An earlier attempt may have left one that nobody has seen.
    else void get().recallRecoveryCode()
    await get().loadWallet()
    return made
  }

  async function markSeed(walletId: number, isPending: boolean) {
    const marked = <W extends WalletRecord | null>(wallet: W): W =>
      wallet?.id === walletId ? { ...wallet, seedBackupPending: isPending } : wallet
    set(({ seedPending, wallets, wallet }) => {
      const others = seedPending.filter((id) => id !== walletId)
      return {
        seedPending: isPending ? [...others, walletId] : others,
        wallets: wallets.map(marked),
        wallet: marked(wallet),
      }
    })
    await writeCache(cacheKey.seedPending, get().seedPending)
  }

  const underWay = new Map<string, Promise<unknown>>()

  /** Whoever closes the sheet while a wallet is made, and starts again, means that wallet. */
  function once<Made>(kind: string, make: () => Promise<Made>): Promise<Made> {
    const key = `${kind} ${get().user?.id}`
    const running = underWay.get(key) as Promise<Made> | undefined
    if (running) return running
    const made = make().finally(() => underWay.delete(key))
    underWay.set(key, made)
    return made
  }

  return {
    seedPending: [],

    async loadSeedMarks() {
      set({ seedPending: (await readCache<number[]>(cacheKey.seedPending)) ?? [] })
    },

    async maybeReproveAddresses() {
      const { user } = get()
      if (!user) return
      const isSameSession = sessionGuard()
      try {
        const unproven = async () => Number((await Wallet.unprovenCount()).count)
        const unprovable = (await readCache<number>(cacheKey.unprovable(user.id))) ?? 0
        if (!((await unproven()) > unprovable) || !isSameSession()) return
        if (!(await agreesToReprove()) || !isSameSession()) return
        await mpcPk.call('reproveAllPk', { userId: user.id })
        await writeCache(cacheKey.unprovable(user.id), await unproven())
        await get().loadWallet()
      } catch {
        // The next start asks again.
      }
    },

    async ensurePasskeySession() {
      const { email, tier } = signedInUser()
      if (tier === 'otp') {
        const isSameSession = sessionGuard()
        const login = mpc2.call('login').then((account) => {
          ownerConfirmedAt = Date.now()
          return account
        })
        const proved = await login.catch((failure) => {
          if (keyPageFailure(failure).code !== 'NO_LOCAL_PASSKEY') throw failure
          if (get().wallets.some(isThreshold)) throw new NoLocalPasskeyError()
          // There is nothing to restore, so the e-mail code is enough.
          const tempToken = recentProof(email)
          if (!tempToken) throw new Error('请退出登录,再用邮箱验证码重新登录')
          return mpc2.call('register', { tempToken })
        })
        if (!isSameSession()) throw new Error('未登录')
        await get().setSession(proved.token, proved.userId, email, 'passkey')
      }
      return signedInUser()
    },

    async recallRecoveryCode() {
      const { user } = get()
      if (!user) return
      const seenBefore = codesSeen
      // It may ask for the owner's finger, which the app's lock must not have to share.
      await new Promise<void>((resolve) => whenAppVisible(resolve))
      const { code } = await mpc2
        .call('unseenRecoveryCode', { userId: user.id })
        .catch(() => ({ code: undefined })) // the next start asks again
      // Whoever was quick has put it away while the key page still looked for it.
      if (codesSeen !== seenBefore) return
      const { user: now, pendingShowCode, setPendingShowCode } = get()
      if (code && !pendingShowCode && now?.id === user.id) setPendingShowCode(code)
    },

    async recoveryCodeSeen(proved) {
      codesSeen += 1
      const { user } = get()
      if (!user) return
      const unproved = cacheKey.codeUnproved(user.id)
      await (proved ? dropCache(unproved) : writeCache(unproved, Date.now()))
      // Without an answer it is shown once more.
      await mpc2.call('recoveryCodeSeen', { userId: user.id }).catch(() => {})
    },

    createWallet: (isSignUp) =>
      once('threshold', async () => {
        const { id: userId } = await get().ensurePasskeySession()
        const hdIndex = nextIndex(get().wallets)
        const label = `${translated('钱包')} ${hdIndex + 1}`
        await take(userId, mpc2.call('createWallet', { userId, hdIndex, label }), isSignUp)
      }),

    async oneTapBackup() {
      const { id: userId } = await get().ensurePasskeySession()
      // Not knowing whether there is a code must never lead to a new one: the user may have the
      // present one on paper. So a failure here ends the backup.
      const { pubkey } = await Recovery.getPubkey()

      const newCode = pubkey ? undefined : (await mpc2.call('setupRecovery')).code
      const backUp = () =>
        newCode
          ? mpc2.call('addRecoveryToAllWallets', { userId, code: newCode })
          : mpc2.call('oneTapBackup', { userId })
      const report: BackupReport = get().wallets.some(isThreshold) ? await backUp() : {}

      // A code that covers nothing would be a false comfort.
      const recoveryCode = report.covered?.length ? newCode : undefined
      if (recoveryCode && get().user?.id === userId) get().setPendingShowCode(recoveryCode)
      // A lost answer reads as a failure although the new code is in force.
      else void get().recallRecoveryCode()
      await get().loadWallet()
      return { recoveryCode, ...backupResult(report) }
    },

    createLocalWallet: () =>
      once('phrase', async () => {
        const { id: userId } = await keyOwner()
        const label = `${translated('钱包')} ${nextIndex(get().wallets) + 1}`
        await markPhraseStarted({ userId, walletIds: get().wallets.map(({ id }) => id) })
        // Every phrase is a seed of its own, so its first account is used.
        const isConfirmed = consumeConfirmation()
        const making = mpcPk.call('createLocalWallet', { userId, label, isConfirmed })
        const made = await take(userId, making)
        await get().markSeedPending(made.walletId)
        await dropCache(cacheKey.phraseBegun) // the list may not have come: it would mark the wallet anew
        return made
      }),

    async importDiscover(source) {
      await keyOwner()
      return (await mpcPk.call('importDiscover', source)).candidates ?? []
    },

    async importCommit(choice) {
      const { id: userId, email } = await keyOwner()
      const owner = email.split('@')[0]?.trim() || 'My'
      const label = `${owner} ${nextIndex(get().wallets) + 1}`
      const isConfirmed = consumeConfirmation()
      await take(userId, mpcPk.call('importCommit', { ...choice, userId, label, isConfirmed }))
      await trustContacts(userId)
    },

    markSeedPending: (walletId) => markSeed(walletId, true),
    clearSeedPending: (walletId) => markSeed(walletId, false),

    async exportLocalMnemonic(walletId) {
      const { id: userId } = signedInUser()
      return mpcPk.call('exportMnemonic', { userId, walletId })
    },

    async exportLocalPrivateKeys(walletId, code) {
      const { id: userId } = signedInUser()
      const wallet = get().wallets.find(({ id }) => id === walletId)
      if (wallet?.scheme === 'privatekey') {
        return mpcPk.call('exportPrivateKeys', { userId, walletId })
      }
      return mpc2.call('exportPrivateKeys', { userId, walletId, code: code ?? '' })
    },
  }
}

const isThreshold = ({ scheme }: WalletRecord) => scheme === 'dkls23_2of3'

type MadeWallet = { walletId: number; recoveryCode?: string; mnemonic?: string }

/** The derivation index after the highest one in use. */
function nextIndex(wallets: Pick<WalletRecord, 'hd_index'>[]): number {
  return wallets.reduce((next, { hd_index }) => Math.max(next, (Number(hd_index) || 0) + 1), 0)
}

const agreesToReprove = () =>
  askToConfirm(
    translated('验证地址归属'),
    translated(
      '为保护你的资产安全,需要验证一次以确认这些钱包地址由你本人持有。点「继续」后用 Face ID / 指纹验证即可,仅此一次。',
    ),
    translated('继续'),
    { no: translated('稍后') },
  )
