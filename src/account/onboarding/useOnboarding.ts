import { useEffect, useRef, useState } from 'react'
import { Auth, type CodeCheck } from '../../api/account'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { readCache } from '../../platform/cache'
import { askToConfirm } from '../../ui/dialogs'
import { mpc2 } from '../keys/bridge'
import { isMissingPasskey } from '../NoLocalPasskeyError'
import { useEmailProof } from '../proof/useEmailProof'
import { useSession } from '../session'
import { cacheKey } from '../sessionCache'
import { humanizeCreateErr } from './humanizeCreateErr'
import { markLocalPasskey } from './markLocalPasskey'

export type Step = 'sign-in' | 'signing-in' | 'intro' | 'working' | 'failed'

export type ProgressStep = 'passkey' | 'dkg' | 'finalize'
export type Progress = { [step in ProgressStep]?: { status: string; msg?: string } }

const INITIAL_PROGRESS: Progress = { passkey: { status: 'active' } }

/**
 * Offers to restore the wallet if the error means that this device has no passkey of the account. Returns
 * whether it does.
 */
export function offerRecovery(error: unknown, t: (text: string) => string): boolean {
  if (!isMissingPasskey(error)) return false
  const { closeOnboarding, openRecovery } = useSession.getState()
  void askToConfirm(t('需要先恢复钱包'), (error as Error).message, t('去恢复')).then(
    (isConfirmed) => {
      if (!isConfirmed) return
      closeOnboarding()
      openRecovery()
    },
  )
  return true
}

/** The wallets of a deleted account can be restored for some weeks. Returns false if the user wants that. */
const askToStartOver = (t: (text: string) => string) =>
  new Promise<boolean>((resolve) => {
    Alert.alert(
      t('找回之前的钱包?'),
      t('这个邮箱之前的账号已删除,它的 MPC 钱包现在还能用恢复码找回。'),
      [
        { text: t('创建新钱包'), onPress: () => resolve(true) },
        { text: t('用恢复码找回'), onPress: () => resolve(false) },
      ],
    )
  })

/** Returns false if the list is unknown. */
async function hasNoWallet(): Promise<boolean> {
  const { user } = useSession.getState()
  const cachedWallets = user && (await readCache<unknown[]>(cacheKey.wallets(user.id)))
  return cachedWallets?.length === 0
}

/**
 * State of signing in, signing up and adding a wallet. A running task continues after the sheet has closed,
 * and the session store gets its result.
 */
export function useOnboarding() {
  const t = useT()
  const signedIn = useSession((session) => session.user !== null)
  const [step, setStep] = useState<Step>(signedIn ? 'intro' : 'sign-in')
  const [error, setError] = useState('')
  const [progress, setProgress] = useState<Progress>({})
  const proof = useEmailProof({ onProof: signIn })
  const isOpen = useRef(true)

  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])

  /** Closes this sheet, but not one that was opened later. */
  const close = () => {
    if (isOpen.current) useSession.getState().closeOnboarding()
  }

  useEffect(() => {
    mpc2.onProgress((event) => {
      setProgress((rows) => ({ ...rows, [event.step]: { status: event.status, msg: event.msg } }))
    })
    return () => mpc2.onProgress(null)
  }, [])

  /** Starts the session before the wallet exists, so that a reload doesn't require a second e-mail code. */
  async function signUp(tempToken: string, address: string) {
    const { setSession, setMpcWanted } = useSession.getState()
    setMpcWanted(true) // Closing the sheet must not stop the work on the keys.
    try {
      const account = await mpc2.call('register', { tempToken })
      await markLocalPasskey(address)
      // The user closed the sheet and signed in to another account.
      if (useSession.getState().user) return
      await setSession(account.token, account.userId, address)
    } finally {
      setMpcWanted(false)
    }
    await createWallet(true)
  }

  async function signIn(
    { token, userId, tempToken, hasAccount, hasWallet, leftWallets }: CodeCheck,
    email: string,
  ) {
    const { resetSession, setSession, closeOnboarding, openRecovery } = useSession.getState()
    if (leftWallets && !hasAccount && !(await askToStartOver(t))) {
      closeOnboarding()
      return openRecovery(email)
    }
    try {
      await resetSession()
      const isKnown = Boolean(token || hasAccount || hasWallet)
      setStep(isKnown ? 'signing-in' : 'working')
      setProgress(INITIAL_PROGRESS)
      if (token && userId) {
        await setSession(token, userId, email, 'otp')
      } else if (tempToken && (hasAccount || hasWallet)) {
        const session = await Auth.otpLogin(tempToken)
        await setSession(session.token, session.userId, email, 'otp')
      } else if (tempToken) {
        return await signUp(tempToken, email)
      }
      // Continues an earlier sign-up that was interrupted before the wallet existed.
      if (await hasNoWallet()) setStep('intro')
      else close()
    } catch (err) {
      setStep('sign-in')
      throw err
    }
  }

  async function createWallet(isSignUp = false) {
    setError('')
    setStep('working')
    setProgress(INITIAL_PROGRESS)
    try {
      await useSession.getState().createWallet(isSignUp)
      close()
    } catch (err) {
      if (offerRecovery(err, t)) return setStep('intro')
      setError(humanizeCreateErr(err, t))
      setStep('failed')
    }
  }

  return {
    step,
    setStep,
    proof,
    error,
    setError,
    progress,
    createWallet: () => createWallet(),
    close,
  }
}

export type OnboardingFlow = ReturnType<typeof useOnboarding>
