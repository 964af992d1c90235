import { useEffect, useRef, useState } from 'react'
import { Auth, type CodeCheck, type OtpPurpose } from '../../api/account'
import { useT } from '../../i18n/i18n'
import { humanError } from '../../ui/humanError'
import { useBusy } from '../../ui/useBusy'
import { isEmail, sendEmailCode } from './emailCode'
import { rememberProof } from './recentProof'

const RESEND_SECONDS = 60

type Options = {
  /** The account's address. If absent, the user enters one. */
  address?: string
  /** Returns whether the address is accepted. Prevents new accounts by mistake. */
  isKnown?: (proof: CodeCheck) => boolean | undefined
  /** Called with the proof. After an error, the next tap calls it again, because a code works only once. */
  onProof: (proof: CodeCheck, email: string) => Promise<unknown>
  /**
   * Waits for a tap on the button, for actions that can't be undone. Otherwise the last digit submits the
   * code.
   */
  needsTap?: boolean
  /** Shows errors instead of the text below the field. */
  onFailure?: (error: unknown, step: 'email' | 'code') => void
}

/** Verifies an e-mail address with a code. */
export function useEmailProof({ address, isKnown, needsTap, onProof, onFailure }: Options) {
  const t = useT()
  const [step, setStep] = useState<'email' | 'code'>('email')
  const [typed, setTyped] = useState('')
  const [code, setCode] = useState('')
  const [digits, setDigits] = useState(6)
  const [error, setError] = useState('')
  const [note, setNote] = useState('')
  const [secondsLeft, setSecondsLeft] = useState(0)
  const { busy, run } = useBusy()
  const purpose = useRef<OtpPurpose>('login')
  const proven = useRef<{ by: string; proof: CodeCheck }>(null)
  const email = (address ?? typed).trim()
  const cooling = secondsLeft > 0

  useEffect(() => {
    if (!cooling) return
    const timer = setInterval(() => setSecondsLeft((current) => Math.max(0, current - 1)), 1000)
    return () => clearInterval(timer)
  }, [cooling])

  const attempt = (work: () => Promise<unknown>) =>
    run(async () => {
      setError('')
      setNote('')
      try {
        await work()
      } catch (err) {
        if (onFailure) onFailure(err, step)
        else setError(humanError(err))
      }
    })

  async function send() {
    const sent = await sendEmailCode(email, purpose.current)
    setDigits(sent?.digits ?? 6)
    setSecondsLeft(RESEND_SECONDS)
  }

  const verify = (digits = code) =>
    attempt(async () => {
      const by = `${email} ${digits.trim()}`
      if (proven.current?.by !== by) {
        const proof = await Auth.otpVerify(email, digits.trim())
        if (!proof?.tempToken && !proof?.token) throw new Error('验证码无效或已过期,请重试。')
        if (isKnown && !isKnown(proof)) {
          back()
          throw new Error('该邮箱还没有账户')
        }
        proven.current = { by, proof }
        if (proof.tempToken && purpose.current === 'login') rememberProof(email, proof.tempToken)
      }
      await onProof(proven.current.proof, email)
    })

  function back() {
    setStep('email')
    setCode('')
    setError('')
    setNote('')
  }

  return {
    step,
    email,
    hasAddress: address !== undefined,
    typed,
    type: setTyped,
    code,
    digits,
    error,
    note,
    busy,
    secondsLeft,
    sendCode: (nextPurpose: OtpPurpose = 'login') =>
      attempt(async () => {
        if (!isEmail(email)) return
        purpose.current = nextPurpose
        await send()
        setStep('code')
      }),
    sendAgain: () =>
      attempt(async () => {
        if (cooling) return
        await send()
        setNote(t('验证码已重新发送,请查收邮箱'))
      }),
    verify,
    typeCode(text: string) {
      setCode(text)
      setError('')
      const typed = text.trim()
      const isWhole = /^\d+$/.test(typed) && typed.length === digits
      if (!needsTap && isWhole && typed !== code.trim()) void verify(text)
    },
    back,
  }
}

export type EmailProof = ReturnType<typeof useEmailProof>
