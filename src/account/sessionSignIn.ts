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
import { nothingLoaded, type SessionPart, type SessionUser, type SignInState } from './sessionState'

export const signInPart: SessionPart<SignInState> = (set, get) => {
  async function start() {
    const isSameSession = sessionGuard()
    let token: string | null = null
    try {
      token = await getToken().catch(getToken) // Android's key store fails now and then
      if (!token) return
      if (!get().user) await showStored(token, isSameSession)
      const user = await fetchUser()
      if (!isSameSession()) return
      if (user) await startOnline(user, token)
      else await signOut()
    } catch (error) {
      if (!isSameSession()) return
      if (get().user && !isEnded(error)) set({ offline: reasonFor(error) })
      // One that could not be read is there again at the next start.
      else if (token) await signOut()
    }
  }

  /** What the last session left behind shows at once; the service then brings it up to date. */
  async function showStored(token: string, isSameSession: () => boolean) {
    const user = await readCache<SessionUser>(cacheKey.lastUser)
    if (!user?.id || !isSameSession()) return
    handToWorkers(token)
    set({ user })
    await get().loadSeedMarks()
    // Without a list nobody knows whether there are wallets.
    const isKnown = await get().loadCachedWallets()
    if (isKnown && isSameSession()) set({ loading: false })
  }

  async function startOnline(user: SessionUser, token: string) {
    handToWorkers(token)
    confirmUser(user)
    await writeCache(cacheKey.lastUser, user)
    await get().loadSeedMarks()
    await get().loadWallet()
    void get().recallRecoveryCode()
    void get().maybeReproveAddresses()
    void remindOfCode(user.id, get().wallets)
  }

  /** Whoever follows the user (the chat's socket does) hears only of a real change. */
  function confirmUser(user: SessionUser) {
    const { user: shown } = get()
    const isSame = shown?.id === user.id && shown.email === user.email && shown.tier === user.tier
    const isOther = shown && shown.id !== user.id
    set({ ...(isOther && nothingLoaded), user: isSame ? shown : user, offline: false })
  }

  /** Ends the session on this device. The cached wallets stay for the next sign-in. */
  async function signOut(deleted?: SessionUser | null) {
    notifySessionChange()
    handToWorkers(null)
    const { user } = get()
    const token = await getToken().catch(() => null)
    try {
      if (token) await revokeSession(token).catch(() => {}) // never keeps anybody signed in
      await setToken(null)
    } finally {
      // What was said and looked at in private is not for whoever holds the phone next.
      if (user) await dropCache(cacheKey.drafts(user.id))
      if (user) await dropCache(cacheKey.chatUnsent(user.id))
      // Nor may they trade there: anybody can add a wallet with the address of another.
      for (const { addresses } of get().wallets) await osdexLogout(addresses?.EVM)
      browserSession.reset()
      await clearHistory()
      if (deleted) await forgetAccount(deleted)
      await dropCache(cacheKey.lastUser)
      await dropCache(cacheKey.conversations)
      set({ ...nothingLoaded, pendingShowCode: null, user: null, offline: false })
    }
  }

  let leaving = false
  whenSessionEnds(async (token) => {
    const isSameSession = sessionGuard()
    if (token !== (await getToken()) || !isSameSession() || leaving || !get().user) return
    await leave(() => signOut())
    if (navigationRef.isReady()) navigationRef.navigate('Tabs', { screen: 'home' }, { pop: true })
    void showMessage(
      translated('你已退出登录'),
      translated('这台设备的登录已被注销。钱包密钥仍在本机,重新登录后即可使用。'),
    )
  })

  /** What is refused meanwhile is no news. */
  async function leave(work: () => Promise<void>) {
    leaving = true
    try {
      await work()
    } finally {
      leaving = false
    }
  }

  async function sayGoodbye(wipe = false) {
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
      handToWorkers(token)
      const user = { id: Number(userId), email, tier }
      set({ ...nothingLoaded, user, offline: false })
      await writeCache(cacheKey.lastUser, user)
      await get().loadSeedMarks()
      await get().loadWallet()
      if (!isSameSession()) return

      // What the recovery code does not cover yet, and this device can back up.
      if (tier !== 'otp') void mpc2.call('upgradeBoxesToV3', { userId: user.id }).catch(() => {})
      if (tier === 'otp') void get().recallRecoveryCode()
      // Whoever proves a passkey on the way to something else is not interrupted.
      if (isRenewal) return
      void get().maybeReproveAddresses()
    },

    deleteAccount: (tempToken) =>
      leave(async () => {
        // Only a fresh sign-in may do so: a session can be stolen.
        const { token, userId } = await Auth.otpLogin(tempToken)
        // The keys of another account would go, of which there may be no other copy.
        if (Number(userId) !== get().user?.id) throw new Error('未登录')
        await get().setSession(token, userId, get().user?.email ?? '', 'otp')
        await Auth.deleteAccount().catch(async (failure) => {
          const { status = 500 }: Partial<ApiError> = failure
          if (status < 500 && status !== 401) throw failure
          // Its answer may be lost, and then browsers ask again by themselves: nobody is signed in any
          // more. Another device can end a session and its proof, too, so only a clear word counts.
          const isGone = await Auth.otpLogin(tempToken).then(
            () => false,
            (refusal) => refusal?.code === 'NO_ACCOUNT',
          )
          if (!isGone) throw failure
        })
        await sayGoodbye(true)
      }),
    logout: (options) => leave(() => sayGoodbye(options?.wipeKeys)),
    resetSession: () => leave(() => sayGoodbye()),
  }
}

/** The service's word on who is signed in; null when it knows nobody. */
async function fetchUser(): Promise<SessionUser | null> {
  const answer = await Auth.me()
  const { id, email = '', tier }: Profile = answer.user ?? answer
  return id ? { id: Number(id), email, tier } : null
}

const hasStatus = (error: unknown, status: number) =>
  error instanceof ApiError && error.status === status
/** The token is good no more. */
const isEnded = (error: unknown) => hasStatus(error, 401)
const reasonFor = (error: unknown) => (hasStatus(error, 403) ? 'refused' : true)

function handToWorkers(token: string | null) {
  mpc2.setAuth(token)
  mpcPk.setAuth(token)
}
