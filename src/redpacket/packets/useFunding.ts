import { useEffect, useRef, useState } from 'react'
import { useSession } from '../../account/session'
import { rememberTurn } from '../../account/sessionTurn'
import { type Redpacket, type RedpacketPayInstruction, Rp } from '../../api/redpacket'
import { useT } from '../../i18n/i18n'
import { holdingOf } from './draft'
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
type Begun = { request: string; walletId: number; packet: Redpacket; pay: RedpacketPayInstruction }

const REPORTS = 40
const REPORT_MS = 5000

/** Creates a red packet and pays for it from the active wallet. */
export function useFunding(onCreated?: (packet: Redpacket) => void) {
  const t = useT()
  const [funding, setFunding] = useState<Funding>({ status: 'idle' })
  const begun = useRef<Begun | null>(null)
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
  async function begin(order: Order, walletId: number): Promise<string | undefined> {
    const request = JSON.stringify(order.request)
    const earlier = begun.current
    if (earlier?.request === request) {
      const { packet } = await Rp.detail(earlier.packet.id)
      const txHash = await findPayment(earlier.walletId, packet, earlier.pay)
      if (txHash || packet.status === 'funding') return txHash
    }
    begun.current = { request, walletId, ...(await Rp.create(order.request)) }
    return undefined
  }

  async function pay(order: Order, { user, wallet }: Signer): Promise<Payment> {
    const { balances, ensureShareChecked } = useSession.getState()
    if ((await ensureShareChecked(wallet.id)) === false) {
      const refusal = t('本设备未持有该钱包的密钥分片,无法转账,请先恢复钱包。')
      throw Object.assign(new Error(refusal), { code: 'SIGNING_REFUSED' })
    }
    let txHash = await begin(order, wallet.id)
    const { packet, pay } = begun.current as Begun
    if (!txHash) {
      const { usd = 0, amount = 0 } = holdingOf(balances, order.token) ?? {}
      const unitPrice = amount > 0 ? usd / amount : 0
      const sent = await sendToVault({ user, wallet }, pay, order.chain.family, unitPrice)
      txHash = sent.txHash
    }
    begun.current = null
    return { userId: user.id, packetId: packet.id, txHash }
  }

  async function submit(order: Order) {
    const { user, wallet } = useSession.getState()
    if (!user || !wallet) return
    setFunding({ status: 'signing' })
    const isSameSession = rememberTurn()
    const isWanted = () => isMounted.current && isSameSession()
    try {
      const payment = await pay(order, { user, wallet })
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
