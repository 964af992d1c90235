import { useEffect, useRef, useState } from 'react'
import { Auth, type CodeCheck } from '../../api/account'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { isEmail, sendEmailCode } from '../emailCode'
import { mpc2 } from '../keys/bridge'
import { reasonOf } from '../reasonOf'
import { useSession } from '../session'
import { humanizeCreateErr } from './humanizeCreateErr'
import { markLocalPasskey } from './markLocalPasskey'

export type Step = 'email' | 'otp' | 'intro' | 'working' | 'failed'

export type ProgressStep = 'passkey' | 'dkg' | 'finalize'
export type Progress = { [step in ProgressStep]?: { status: string; msg?: string } }

const RESEND_SECONDS = 60
const BEGUN: Progress = { passkey: { status: 'active' } }

/** Offers to restore first when this device has no passkey of the account. True when that was why. */
export function offerRecovery(error: unknown, t: (text: string) => string): boolean {
  const { code, message } = (error ?? {}) as { code?: unknown; message?: string }
  if (code !== 'NO_LOCAL_PASSKEY') return false
  const { closeOnboarding, openRecovery } = useSession.getState()
  Alert.alert(
    t('需要先恢复钱包'),
    message || t('本设备还没有这个账号的通行密钥,请先恢复钱包再加钱包。'),
    [
      { text: t('取消'), style: 'cancel' },
      {
        text: t('去恢复'),
        onPress: () => {
          closeOnboarding()
          openRecovery()
        },
      },
    ],
  )
  return true
}

/**
 * Signing in, signing up and adding a wallet. What runs goes on when the sheet is closed: the
 * session store receives the result, only this view state is gone.
 */
export function useOnboarding() {
  const t = useT()
  const signedIn = useSession((session) => session.user !== null)
  const [step, setStep] = useState<Step>(signedIn ? 'intro' : 'email')
  const [email, setEmail] = useState('')
  const [code, setCode] = useState('')
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState('')
  const [progress, setProgress] = useState<Progress>({})
  const [resend, setResend] = useState<{ left: number; sending: boolean; note: string }>({
    left: 0,
    sending: false,
    note: '',
  })
  const cooling = resend.left > 0
  /** A code proves an address once. What fails after that goes on from here at the next attempt. */
  const proven = useRef<{ by: string; proof: CodeCheck }>(null)

  useEffect(() => {
    mpc2.onProgress((event) => {
      setProgress((rows) => ({ ...rows, [event.step]: { status: event.status, msg: event.msg } }))
    })
    return () => mpc2.onProgress(null)
  }, [])

  useEffect(() => {
    if (!cooling) return
    const timer = setInterval(
      () => setResend((now) => ({ ...now, left: Math.max(0, now.left - 1) })),
      1000,
    )
    return () => clearInterval(timer)
  }, [cooling])

  async function sendCode() {
    if (busy || !isEmail(email)) return
    setError('')
    setBusy(true)
    try {
      await sendEmailCode(email, 'login')
      setStep('otp')
      setResend({ left: RESEND_SECONDS, sending: false, note: '' })
    } catch (err) {
      setError(reasonOf(err))
    }
    setBusy(false)
  }

  async function sendAgain() {
    if (resend.sending || cooling) return
    setError('')
    setResend({ left: 0, sending: true, note: '' })
    try {
      await sendEmailCode(email, 'login')
      setResend({
        left: RESEND_SECONDS,
        sending: false,
        note: t('验证码已重新发送,请查收邮箱'),
      })
    } catch (err) {
      setResend({ left: 0, sending: false, note: '' })
      setError(reasonOf(err))
    }
  }

  async function signUp(tempToken: string, address: string) {
    const { setSession, setPendingShowCode, setMpcWanted } = useSession.getState()
    setMpcWanted(true) // a closed sheet must not end the work on the keys
    try {
      const account = await mpc2.call('signUp', { tempToken })
      await markLocalPasskey(address)
      // Whoever closed the sheet may have signed in to another account since.
      if (useSession.getState().user) return
      await setSession(account.token, account.userId, address)
      if (account.recoveryCode) setPendingShowCode(account.recoveryCode, true)
    } finally {
      setMpcWanted(false)
    }
  }

  async function verify() {
    if (busy) return
    const { resetSession, setSession, closeOnboarding } = useSession.getState()
    const address = email.trim()
    setError('')
    setBusy(true)
    try {
      const by = `${address} ${code.trim()}`
      const earlier = proven.current?.by === by ? proven.current.proof : null
      const proof = earlier ?? (await Auth.otpVerify(address, code.trim()))
      const finished = proof?.token && proof.userId ? proof : null
      // Nothing of the old session is given up for a code that proved nothing.
      if (!finished && !proof?.tempToken) throw new Error('验证码无效或已过期,请重试。')
      proven.current = { by, proof }
      await resetSession()
      setStep('working')
      setProgress(BEGUN)
      if (finished?.token && finished.userId) {
        await setSession(finished.token, finished.userId, address, 'otp')
      } else if (proof?.tempToken && (proof.hasAccount || proof.hasWallet)) {
        const session = await Auth.otpLogin(proof.tempToken)
        await setSession(session.token, session.userId, address, 'otp')
      } else if (proof?.tempToken) {
        await signUp(proof.tempToken, address)
      }
      closeOnboarding()
    } catch (err) {
      setError(reasonOf(err))
      setStep('otp')
    }
    setBusy(false)
  }

  async function createWallet() {
    const { createWallet: create, closeOnboarding } = useSession.getState()
    setError('')
    setStep('working')
    setProgress(BEGUN)
    try {
      await create()
      closeOnboarding()
    } catch (err) {
      if (!offerRecovery(err, t)) setError(humanizeCreateErr(err, t))
      setStep('failed')
    }
  }

  function backToEmail() {
    setStep('email')
    setCode('')
    setError('')
    setResend((now) => ({ ...now, note: '' }))
  }

  return {
    step,
    setStep,
    email,
    setEmail,
    code,
    setCode,
    busy,
    error,
    setError,
    progress,
    resend,
    sendCode,
    sendAgain,
    verify,
    createWallet,
    backToEmail,
  }
}

export type OnboardingFlow = ReturnType<typeof useOnboarding>
