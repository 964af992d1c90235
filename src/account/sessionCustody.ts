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
   * Private-key wallets need the passkey only if this device has one. Otherwise a user who lost the phone with
   * the passkey could not import a recovery phrase.
   */
  async function keyOwner() {
    const { email } = signedInUser()
    const emails = (await readCache<string[]>(cacheKey.passkeyEmails)) ?? []
    return emails.includes(email.toLowerCase()) ? get().ensurePasskeySession() : signedInUser()
  }

  /** When the passkey's prompt last confirmed the owner. The next private-key wallet needs no second prompt. */
  let ownerConfirmedAt = 0

  function consumeConfirmation() {
    const isConfirmed = Date.now() - ownerConfirmedAt < CONFIRMATION_LIFE_MS
    ownerConfirmedAt = 0
    return isConfirmed
  }

  let closedCodes = 0

  /** Makes the new wallet the active one and shows its recovery code. */
  async function activate(userId: number, creation: Promise<NewWallet>, isSignUp = false) {
    const before = get().wallets.map(({ id }) => id)
    // The response may be lost although the wallet exists. A retry would create a second one.
    const created: NewWallet = await creation.catch(async (failure) => {
      await get().loadWallet()
      for (const { id } of get().wallets) {
        if (!before.includes(id) && (await get().ensureShareChecked(id))) return { walletId: id }
      }
      throw failure
    })
    // Another user has signed in meanwhile. The owner sees the code at the next sign-in.
    if (get().user?.id !== userId) return created
    await writeCache(cacheKey.activeWallet, created.walletId)
    if (created.recoveryCode) get().setPendingShowCode(created.recoveryCode, isSignUp)
    // An earlier attempt may have created a code that the user hasn't seen.
    else void get().recallRecoveryCode()
    await get().loadWallet()
    return created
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

  const pendingCreations = new Map<string, Promise<unknown>>()

  /** Joins a creation that is still running, for example after the user has closed and reopened the sheet. */
  function singleFlight<Result>(kind: string, create: () => Promise<Result>): Promise<Result> {
    const key = `${kind} ${get().user?.id}`
    const running = pendingCreations.get(key) as Promise<Result> | undefined
    if (running) return running
    const creation = create().finally(() => pendingCreations.delete(key))
    pendingCreations.set(key, creation)
    return creation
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
        if (!(await confirmAddressCheck()) || !isSameSession()) return
        await mpcPk.call('reproveAllPk', { userId: user.id })
        await writeCache(cacheKey.unprovable(user.id), await unproven())
        await get().loadWallet()
      } catch {
        // Retried at the next start.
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
        const session = await login.catch((failure) => {
          if (keyPageFailure(failure).code !== 'NO_LOCAL_PASSKEY') throw failure
          if (get().wallets.some(isThreshold)) throw new NoLocalPasskeyError()
          // Without a threshold wallet there is nothing to restore, so the e-mail code is enough.
          const tempToken = recentProof(email)
          if (!tempToken) throw new Error('请退出登录,再用邮箱验证码重新登录')
          return mpc2.call('register', { tempToken })
        })
        if (!isSameSession()) throw new Error('未登录')
        await get().setSession(session.token, session.userId, email, 'passkey')
      }
      return signedInUser()
    },

    async recallRecoveryCode() {
      const { user } = get()
      if (!user) return
      const closedBefore = closedCodes
      // The key page may ask for the fingerprint, which must not overlap with the app lock.
      await new Promise<void>((resolve) => whenAppVisible(resolve))
      const { code } = await mpc2
        .call('unseenRecoveryCode', { userId: user.id })
        .catch(() => ({ code: undefined })) // retried at the next start
      // The user has closed the dialog while the key page was still reading the code.
      if (closedCodes !== closedBefore) return
      const { user: currentUser, pendingShowCode, setPendingShowCode } = get()
      if (code && !pendingShowCode && currentUser?.id === user.id) setPendingShowCode(code)
    },

    async recoveryCodeSeen(proved) {
      closedCodes += 1
      const { user } = get()
      if (!user) return
      const unproved = cacheKey.codeUnproved(user.id)
      await (proved ? dropCache(unproved) : writeCache(unproved, Date.now()))
      // If this fails, the code is shown again.
      await mpc2.call('recoveryCodeSeen', { userId: user.id }).catch(() => {})
    },

    createWallet: (isSignUp) =>
      singleFlight('threshold', async () => {
        const { id: userId } = await get().ensurePasskeySession()
        const hdIndex = nextIndex(get().wallets)
        const label = `${translated('钱包')} ${hdIndex + 1}`
        await activate(userId, mpc2.call('createWallet', { userId, hdIndex, label }), isSignUp)
      }),

    async oneTapBackup() {
      const { id: userId } = await get().ensurePasskeySession()
      // If this request fails, the backup has to fail, too: a new code would replace the one that the user has
      // on paper.
      const { pubkey } = await Recovery.getPubkey()

      const newCode = pubkey ? undefined : (await mpc2.call('setupRecovery')).code
      const backUp = () =>
        newCode
          ? mpc2.call('addRecoveryToAllWallets', { userId, code: newCode })
          : mpc2.call('oneTapBackup', { userId })
      const report: BackupReport = get().wallets.some(isThreshold) ? await backUp() : {}

      // Don't show a code that restores no wallet.
      const recoveryCode = report.covered?.length ? newCode : undefined
      if (recoveryCode && get().user?.id === userId) get().setPendingShowCode(recoveryCode)
      // If the response was lost, the new code may be active although no wallet is reported.
      else void get().recallRecoveryCode()
      await get().loadWallet()
      return { recoveryCode, ...backupResult(report) }
    },

    createLocalWallet: () =>
      singleFlight('phrase', async () => {
        const { id: userId } = await keyOwner()
        const label = `${translated('钱包')} ${nextIndex(get().wallets) + 1}`
        await markPhraseStarted({ userId, walletIds: get().wallets.map(({ id }) => id) })
        const isConfirmed = consumeConfirmation()
        const creation = mpcPk.call('createLocalWallet', { userId, label, isConfirmed })
        const created = await activate(userId, creation)
        await get().markSeedPending(created.walletId)
        // If the list could not be loaded, a later load would mark the wallet again.
        await dropCache(cacheKey.phraseBegun)
        return created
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
      const commit = async () => {
        const imported = await mpcPk.call('importCommit', { ...choice, userId, label, isConfirmed })
        // Screens read the trusted contacts again as soon as the wallet is in the list.
        await trustContacts(userId)
        return imported
      }
      await activate(userId, commit())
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

type NewWallet = { walletId: number; recoveryCode?: string; mnemonic?: string }

/** Returns the derivation index after the highest one in use. */
function nextIndex(wallets: Pick<WalletRecord, 'hd_index'>[]): number {
  return wallets.reduce((next, { hd_index }) => Math.max(next, (Number(hd_index) || 0) + 1), 0)
}

const confirmAddressCheck = () =>
  askToConfirm(
    translated('验证地址归属'),
    translated(
      '为保护你的资产安全,需要验证一次以确认这些钱包地址由你本人持有。点「继续」后用 Face ID / 指纹验证即可,仅此一次。',
    ),
    translated('继续'),
    { no: translated('稍后') },
  )
