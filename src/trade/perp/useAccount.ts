import { useIsFocused } from '@react-navigation/native'
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { useSession } from '../../account/session'
import { ApiError } from '../../api/ApiError'
import { useBusy } from '../../ui/useBusy'
import { usePoll } from '../../ui/usePoll'
import {
  osdexAccountMe,
  osdexFillsMe,
  osdexOrdersMe,
  osdexPositionsMe,
  osdexTriggersMe,
  osdexTwapsMe,
} from '../exchange/account'
import { osdexLogin, osdexResume } from '../exchange/login'
import { osdexClaimableBonus } from '../exchange/promotions'
import type { PerpMark } from '../exchange/records'
import { loadSession, osdexActiveAddr, osdexLogout, osdexToken } from '../exchange/session'
import { openOsdexWs } from '../exchange/stream'
import { livePosition } from './livePosition'
import { ctxOrNull } from './signer'

/** Each part is loaded on its own and may fail on its own. */
const HELD = {
  async account() {
    const account = await osdexAccountMe()
    // During maintenance, the exchange may return a page that would look like an empty account.
    if (!('balance' in account) && !account.equity)
      throw new Error('The response contains no account')
    return account
  },
  positions: osdexPositionsMe,
  orders: osdexOrdersMe,
  triggers: osdexTriggersMe,
  twaps: osdexTwapsMe,
  fills: osdexFillsMe,
  claimable: osdexClaimableBonus,
}
/** Parts that haven't loaded are missing. */
type Holdings = { [Name in keyof typeof HELD]?: Awaited<ReturnType<(typeof HELD)[Name]>> }

const NOTHING: Holdings = {}

const isRefused = (error: unknown) => error instanceof ApiError && error.status === 401

/** Returns the parts that loaded. Fails if the exchange rejects the login. */
async function askForAll(): Promise<Holdings> {
  const answers = Object.entries(HELD).map(async ([name, ask]) => {
    try {
      return [[name, await ask()]]
    } catch (error) {
      if (isRefused(error)) throw error
      return []
    }
  })
  return Object.fromEntries((await Promise.all(answers)).flat())
}

/** The app has one login at a time, that of the last wallet. */
const isCurrent = (address: string) => osdexActiveAddr() === address.toLowerCase()

/** The active wallet's account at the exchange: login, balance, positions and orders. */
export function useAccount(marks: Record<string, number>, noteMarks: (marks: PerpMark[]) => void) {
  const isFocused = useIsFocused()
  const address = useSession((session) => session.wallet?.addresses?.EVM ?? '')
  const openOnboarding = useSession((session) => session.openOnboarding)
  const [loginOf, setLoginOf] = useState('')
  const { busy: isLoggingIn, run } = useBusy()
  const [held, setHeld] = useState<Holdings & { address: string }>({ address: '' })
  const refreshes = useRef(0)

  const isLoggedIn = !!address && loginOf === address
  const holdings = isLoggedIn && held.address === address ? held : NOTHING

  // A stored login, or one from another screen, needs no new signature.
  useEffect(() => {
    if (!address || !isFocused) return
    let isActive = true
    osdexResume(address).then(
      (resumed) => isActive && setLoginOf(resumed ? address : ''),
      () => {},
    )
    return () => {
      isActive = false
    }
  }, [address, isFocused])

  const refresh = useCallback(async () => {
    // A refresh that was scheduled for another wallet must not activate its login.
    if (ctxOrNull()?.address !== address) return
    refreshes.current += 1
    const number = refreshes.current
    async function logOut() {
      await osdexLogout(address)
      setLoginOf((current) => (current === address ? '' : current))
    }
    try {
      if (!(await loadSession(address))) return await logOut()
      const news = await askForAll()
      // The wallet has changed, or a later refresh has started.
      if (!isCurrent(address) || number !== refreshes.current) return
      setHeld((last) => ({ ...(last.address === address ? last : NOTHING), address, ...news }))
      setLoginOf(address) // an order may have renewed the login
    } catch (error) {
      // Other errors are temporary, so the known figures stay.
      if (isRefused(error)) await logOut()
    }
  }, [address])

  usePoll(isLoggedIn && isFocused ? address : null, 8000, refresh, () => {})

  useEffect(() => {
    if (!isFocused) return
    const token = isLoggedIn && isCurrent(address) ? osdexToken() : null
    const stream = openOsdexWs(token, { onMarks: noteMarks, onFill: refresh })
    return () => stream.close()
  }, [isFocused, isLoggedIn, address, noteMarks, refresh])

  /** Returns whether the login succeeded. */
  async function login(): Promise<boolean> {
    const ctx = ctxOrNull()
    if (!ctx) {
      openOnboarding('create')
      return true
    }
    let isIn = false
    await run(async () => {
      await osdexLogin(ctx)
      setLoginOf(ctx.address)
      isIn = true
    }, '登录失败')
    return isIn
  }

  const positions = useMemo(
    () => holdings.positions?.map((position) => livePosition(position, marks[position.symbol])),
    [holdings.positions, marks],
  )
  /** Whether the first load has finished. Parts that are still missing have failed. */
  const isLoaded = holdings !== NOTHING
  return { ...holdings, positions, isLoggedIn, isLoaded, isLoggingIn, login, refresh }
}

export type Account = ReturnType<typeof useAccount>
