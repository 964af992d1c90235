import { useEffect, useRef, useState } from 'react'
import { useSession } from '../../account/session'
import { type Redpacket, type RedpacketPayInstruction, Rp } from '../../api/redpacket'
import { rememberTurn } from '../../api/sessionTurn'
import { useT } from '../../i18n/i18n'
import { paymentErrText } from './errorTexts'
import { findPayment, isRefused, keepPayment, type Payment, reportPayment } from './payments'
import { RpSignError, type Signer, sendToVault } from './signing'
import type { Order } from './usePacketDraft'

export type Funding =
  | { status: 'idle' }
  | { status: 'signing' }
  | { status: 'verifying' }
  /** The chain takes longer than the sheet waits. */
  | { status: 'slow'; payment: Payment; isAsking: boolean; error: string }
  | { status: 'done' }
  | { status: 'failed'; error: string }

/** A packet that the service waits to see paid. */
type Begun = {
  userId: number
  request: string
  walletId: number
  packet: Redpacket
  pay: RedpacketPayInstruction
  /** Milliseconds. */
  at: number
}

// Outlives the sheet: whoever leaves the chat after a lost answer and tries again pays once.
let begun: Begun | null = null
/** By then the service has settled it, and the same order means another packet. */
const SETTLED_MS = 30 * 60_000

const REPORTS = 40
const REPORT_MS = 5000

/** Creates a red packet and pays for it from the active wallet. */
export function useFunding(onCreated?: (packet: Redpacket) => void) {
  const t = useT()
  const [funding, setFunding] = useState<Funding>({ status: 'idle' })
  const isMounted = useRef(true)
  useEffect(() => {
    isMounted.current = true
    return () => {
      isMounted.current = false
    }
  }, [])

  function finish(packet: Redpacket) {
    onCreated?.(packet)
    setFunding({ status: 'done' })
  }

  function fail(error: unknown) {
    const isUnsigned = error instanceof RpSignError
    setFunding({
      status: 'failed',
      error: isUnsigned ? t('签名失败,红包未生效') : paymentErrText(error, t),
    })
  }

  /**
   * After a failure the same packet goes on. Its payment may have got through although the answer
   * did not: then it is not paid again.
   */
  async function begin(
    order: Order,
    { user, wallet }: Signer,
  ): Promise<Begun & { txHash?: string }> {
    const request = JSON.stringify(order.request)
    const earlier = begun
    const isSame = earlier?.userId === user.id && earlier.request === request
    if (isSame && Date.now() - earlier.at < SETTLED_MS) {
      const { packet } = await Rp.detail(earlier.packet.id)
      const txHash = await findPayment(earlier.walletId, packet, earlier.pay)
      if (txHash || packet.status === 'funding') return { ...earlier, txHash }
    }
    const created = await Rp.create(order.request)
    begun = { userId: user.id, request, walletId: wallet.id, at: Date.now(), ...created }
    return begun
  }

  async function pay(order: Order, signer: Signer, isSameSession: () => boolean): Promise<Payment> {
    const { user, wallet } = signer
    const { ensureShareChecked } = useSession.getState()
    if ((await ensureShareChecked(wallet.id)) === false) {
      const refusal = t('本设备未持有该钱包的密钥分片,无法转账,请先恢复钱包。')
      throw Object.assign(new Error(refusal), { code: 'SIGNING_REFUSED' })
    }
    let { packet, pay, txHash } = await begin(order, signer)
    if (!isSameSession()) throw new RpSignError('signedOut')
    if (!txHash) {
      const sent = await sendToVault(signer, pay)
      txHash = sent.txHash
    }
    begun = null
    return { userId: user.id, packetId: packet.id, txHash }
  }

  async function submit(order: Order) {
    const { user, wallet } = useSession.getState()
    if (!user || !wallet) return
    setFunding({ status: 'signing' })
    const isSameSession = rememberTurn()
    const isWanted = () => isMounted.current && isSameSession()
    try {
      const payment = await pay(order, { user, wallet }, isSameSession)
      await keepPayment(payment)
      setFunding({ status: 'verifying' })
      for (let report = 0; report < REPORTS && isWanted(); report += 1) {
        const packet = await reportPayment(payment).catch((error) => {
          if (isRefused(error)) throw error
          return null
        })
        if (!isWanted()) return
        if (packet) return finish(packet)
        await new Promise((resolve) => setTimeout(resolve, REPORT_MS))
      }
      setFunding({ status: 'slow', payment, isAsking: false, error: '' })
    } catch (error) {
      fail(error)
    }
  }

  async function askAgain() {
    if (funding.status !== 'slow' || funding.isAsking) return
    setFunding({ ...funding, isAsking: true, error: '' })
    try {
      const packet = await reportPayment(funding.payment)
      if (packet) finish(packet)
      else setFunding({ ...funding, isAsking: false, error: '' })
    } catch (error) {
      if (isRefused(error)) fail(error)
      else setFunding({ ...funding, isAsking: false, error: paymentErrText(error, t) })
    }
  }

  return { funding, reset: () => setFunding({ status: 'idle' }), submit, askAgain }
}
