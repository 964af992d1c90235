import { ApiError } from '../api/ApiError'
import { Auth, type Profile } from '../api/account'
import { retryRevocations, revokeSession } from '../api/revokedSessions'
import { notifySessionChange, sessionGuard } from '../api/sessionGuard'
import { getToken, setToken, whenSessionEnds } from '../api/transport'
import { browserSession } from '../dapp/browser/browserSession'
import { clearHistory } from '../dapp/browser/history'
import { translated } from '../i18n/i18n'
import { navigationRef } from '../navigation/navigationRef'
import { dropCache, readCache, writeCache } from '../platform/cache'
import { osdexLogout } from '../trade/exchange/session'
import { showMessage } from '../ui/dialogs'
import { runBeforeSignOut } from './beforeSignOut'
import { cancelKeyWipe, forgetAccount, wipeKeys } from './forgetAccount'
import { mpc2, mpcPk } from './keys/bridge'
import { remindOfCode } from './recovery/remindOfCode'
import { cacheKey } from './sessionCache'
import { emptyAccount, type SessionPart, type SessionUser, type SignInState } from './sessionState'

export const signInPart: SessionPart<SignInState> = (set, get) => {
  async function start() {
    const isSameSession = sessionGuard()
    let token: string | null = null
    try {
      token = await getToken().catch(getToken) // Android's key store fails occasionally
      if (!token) return
      if (!get().user) await showStored(token, isSameSession)
      const user = await fetchUser()
      if (!isSameSession()) return
      if (user) await startOnline(user, token)
      else await signOut()
    } catch (error) {
      if (!isSameSession()) return
      if (get().user && !isTokenInvalid(error)) set({ offline: reasonFor(error) })
      // A token that could not be read may be readable at the next start.
      else if (token) await signOut()
    }
  }

  /** Shows the cached user and wallets until the service answers. */
  async function showStored(token: string, isSameSession: () => boolean) {
    const user = await readCache<SessionUser>(cacheKey.lastUser)
    if (!user?.id || !isSameSession()) return
    setKeyPageToken(token)
    set({ user })
    await get().loadSeedMarks()
    // Without a cached list, the home screen would offer to create a wallet.
    const isKnown = await get().loadCachedWallets()
    if (isKnown && isSameSession()) set({ loading: false })
  }

  async function startOnline(user: SessionUser, token: string) {
    setKeyPageToken(token)
    confirmUser(user)
    await writeCache(cacheKey.lastUser, user)
    await get().loadSeedMarks()
    await get().loadWallet()
    void get().recallRecoveryCode()
    void get().maybeReproveAddresses()
    void remindOfCode(user.id, get().wallets)
  }

  /** Keeps the same object for the same user, because the chat reconnects when it changes. */
  function confirmUser(user: SessionUser) {
    const { user: shown } = get()
    const isSame = shown?.id === user.id && shown.email === user.email && shown.tier === user.tier
    const isOther = shown && shown.id !== user.id
    set({ ...(isOther && emptyAccount), user: isSame ? shown : user, offline: false })
  }

  /** Ends the session on this device. The cached wallets stay for the next sign-in. */
  async function signOut(deleted?: SessionUser | null) {
    notifySessionChange()
    setKeyPageToken(null)
    const { user } = get()
    const token = await getToken().catch(() => null)
    try {
      if (token) await revokeSession(token).catch(() => {}) // must not prevent the sign-out
      await setToken(null)
    } finally {
      // The next user of this phone must not see private messages or the browsing history.
      if (user) await dropCache(cacheKey.drafts(user.id))
      if (user) await dropCache(cacheKey.chatUnsent(user.id))
      // Nor may they trade with this account: anybody can add a wallet with a foreign address.
      for (const { addresses } of get().wallets) await osdexLogout(addresses?.EVM)
      browserSession.reset()
      await clearHistory()
      if (deleted) await forgetAccount(deleted)
      await dropCache(cacheKey.lastUser)
      await dropCache(cacheKey.conversations)
      set({ ...emptyAccount, pendingShowCode: null, user: null, offline: false })
    }
  }

  let isSigningOut = false
  whenSessionEnds(async (token) => {
    const isSameSession = sessionGuard()
    if (token !== (await getToken()) || !isSameSession() || isSigningOut || !get().user) return
    await whileSigningOut(() => signOut())
    if (navigationRef.isReady()) navigationRef.navigate('Tabs', { screen: 'home' }, { pop: true })
    void showMessage(
      translated('你已退出登录'),
      translated('这台设备的登录已被注销。钱包密钥仍在本机,重新登录后即可使用。'),
    )
  })

  /** Ignores rejected tokens while `work` signs out. */
  async function whileSigningOut(work: () => Promise<void>) {
    isSigningOut = true
    try {
      await work()
    } finally {
      isSigningOut = false
    }
  }

  async function logOut(wipe = false) {
    const { user } = get()
    const isSameSession = sessionGuard()
    if (await getToken().catch(() => null)) await runBeforeSignOut()
    if (!isSameSession()) return
    await dropCache(cacheKey.activeWallet)
    await signOut(wipe ? user : null)
  }

  return {
    loading: true,
    offline: false,
    user: null,

    async bootstrap() {
      set({ loading: true })
      void wipeKeys()
      try {
        await start()
      } finally {
        set({ loading: false })
        void retryRevocations()
      }
    },

    async retryOnline() {
      if (get().offline) await start()
    },

    async setSession(token, userId, email, tier) {
      const isRenewal = get().user?.id === Number(userId)
      notifySessionChange()
      const isSameSession = sessionGuard()
      await setToken(token)
      await cancelKeyWipe(Number(userId))
      await dropCache(cacheKey.conversations)
      if (!isSameSession()) return
      setKeyPageToken(token)
      const user = { id: Number(userId), email, tier }
      set({ ...emptyAccount, user, offline: false })
      await writeCache(cacheKey.lastUser, user)
      await get().loadSeedMarks()
      await get().loadWallet()
      if (!isSameSession()) return

      // Backs up wallets that the recovery code can't restore yet.
      if (tier !== 'otp') void mpc2.call('upgradeBoxesToV3', { userId: user.id }).catch(() => {})
      if (tier === 'otp') void get().recallRecoveryCode()
      // The user confirmed a passkey in the middle of another task. Don't interrupt it.
      if (isRenewal) return
      void get().maybeReproveAddresses()
    },

    deleteAccount: (tempToken) =>
      whileSigningOut(async () => {
        // The service requires a recent sign-in, because a session can be stolen.
        const { token, userId } = await Auth.otpLogin(tempToken)
        // Otherwise the keys of another account would be deleted, possibly the only copy.
        if (Number(userId) !== get().user?.id) throw new Error('未登录')
        await get().setSession(token, userId, get().user?.email ?? '', 'otp')
        await Auth.deleteAccount().catch(async (failure) => {
          const { status = 500 }: Partial<ApiError> = failure
          if (status < 500 && status !== 401) throw failure
          // The response may be lost, and the browser's automatic retry gets 401 then. But 401 can also mean
          // that another device ended this session, so only NO_ACCOUNT proves the deletion.
          const isDeleted = await Auth.otpLogin(tempToken).then(
            () => false,
            (refusal) => refusal?.code === 'NO_ACCOUNT',
          )
          if (!isDeleted) throw failure
        })
        await logOut(true)
      }),
    logout: (options) => whileSigningOut(() => logOut(options?.wipeKeys)),
    resetSession: () => whileSigningOut(() => logOut()),
  }
}

/** Returns the user of the current token, or null if the service knows none. */
async function fetchUser(): Promise<SessionUser | null> {
  const response = await Auth.me()
  const { id, email = '', tier }: Profile = response.user ?? response
  return id ? { id: Number(id), email, tier } : null
}

const hasStatus = (error: unknown, status: number) =>
  error instanceof ApiError && error.status === status
const isTokenInvalid = (error: unknown) => hasStatus(error, 401)
const reasonFor = (error: unknown) => (hasStatus(error, 403) ? 'refused' : true)

function setKeyPageToken(token: string | null) {
  mpc2.setAuth(token)
  mpcPk.setAuth(token)
}
