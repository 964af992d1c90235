/*
 * Takes a packet order from creation through payment to confirmation and exposes the progress as
 * one `Funding` state. `submit` lets `fundPot` create and pay for the packet, then reports the
 * payment repeatedly until the service opens it. If that takes too long, the state keeps the
 * payment so that `checkAgain` can report it once per call. Refusals by the service end in
 * `failed`, whereas temporary errors during these reports leave the payment open.
 */
import { useEffect, useRef, useState } from 'react'
import { useSession } from '../../account/session'
import { type Redpacket, Rp } from '../../api/redpacket'
import { sessionGuard } from '../../api/sessionGuard'
import { useT } from '../../i18n/i18n'
import { wait } from '../../platform/durations'
import type { FeeHelp } from '../../wallet/fees/feeHelp'
import { fundPot, type Price } from '../fundPot'
import { paymentErrText, rpErrKey } from './errorTexts'
import { isRefused, type PacketPayment, reportPayment } from './payments'
import { RpSignError, type Signer } from './signing'
import type { PacketOrder } from './usePacketDraft'
import { isVault } from './vaults'

export type Funding =
  | { status: 'idle' }
  | { status: 'signing' }
  | { status: 'verifying' }
  /** The confirmation takes longer than the sheet waits. */
  | {
      status: 'slow'
      payment: PacketPayment
      isAsking: boolean
      error: string
    }
  | { status: 'done' }
  | { status: 'failed'; error: string }

/**
 * 40 reports with 5 seconds after each make about 200 seconds, plus the time of the requests.
 */
const REPORTS = 40
const REPORT_MS = 5000

const priceOf = ({ chain: { chain }, token, total }: PacketOrder): Price => ({
  chain,
  symbol: token.symbol,
  token: token.address,
  decimals: token.decimals,
  amount: total,
})

/** Returns the packet when its payment is confirmed, or null after a timeout. */
async function waitUntilOpen(
  payment: PacketPayment,
  isActive: () => boolean,
): Promise<Redpacket | null> {
  for (let report = 0; report < REPORTS && isActive(); report += 1) {
    // Only a refusal ends the loop. A temporary error counts as "not confirmed yet", because the
    // transfer may already be on its way.
    const packet = await reportPayment(payment).catch((error) => {
      if (isRefused(error)) throw error
      return null
    })
    if (packet) return packet
    await wait(REPORT_MS)
  }
  return null
}

/** Creates a red packet and pays for it from the active wallet. */
export function useFunding(onCreated?: (packet: Redpacket) => void) {
  const t = useT()
  const [funding, setFunding] = useState<Funding>({ status: 'idle' })
  const isMounted = useRef(true)
  useEffect(() => {
    // Strict Mode runs the cleanup and then the effect again in development. Without this line the
    // ref would stay false and `submit` would stop waiting at once.
    isMounted.current = true
    return () => {
      isMounted.current = false
    }
  }, [])

  function finish(packet: Redpacket) {
    onCreated?.(packet)
    setFunding({ status: 'done' })
  }

  // A signing error gets its own text, which says that the packet didn't take effect. Other errors
  // get the text of the service or the wallet.
  function fail(error: unknown) {
    const isUnsigned = error instanceof RpSignError
    setFunding({
      status: 'failed',
      error: isUnsigned ? t('签名失败,红包未生效') : paymentErrText(error, t),
    })
  }

  const pay = (order: PacketOrder, signer: Signer) =>
    fundPot(signer, {
      kind: 'packet',
      request: order.request,
      price: priceOf(order),
      needsSharing: order.request.scene === 'feed',
      create: async () => {
        const { packet, pay } = await Rp.create(order.request)
        // Throwing here means that `fundPot` never receives the payment instruction, so an unknown
        // address can't be paid.
        if (!isVault(pay.chain, pay.to))
          throw new Error('红包的收款地址和 App 认识的不一样,没有签名')
        return { pot: packet, pay, order: `packet ${packet.id}` }
      },
      fetchState: async ({ id }) => {
        // A missing packet leaves the response undefined and ends up as "gone" below. Other errors
        // must be thrown, or a failed request would look like a packet that no longer exists.
        const response = await Rp.detail(id).catch((error) => {
          if (rpErrKey(error) !== 'notFound') throw error
        })
        switch (response?.packet.status) {
          case 'funding':
            return 'unpaid'
          case 'active':
          case 'finished':
            return 'paid'
          default:
            return 'gone'
        }
      },
      // Report the hash before the transaction is public. Otherwise a thief with a stolen session could claim
      // the payment for another packet.
      // reported again below
      onSending: ({ id }, txHash) => void Rp.fund(id, txHash).catch(() => {}),
    })

  async function submit(order: PacketOrder, help?: FeeHelp) {
    const { user, wallet } = useSession.getState()
    if (!user || !wallet) return
    setFunding({ status: 'signing' })
    // Taken before the payment starts, so that a session change during any later step is noticed.
    const isSameSession = sessionGuard()
    const isActive = () => isMounted.current && isSameSession()
    try {
      // Without a `txHash` there is nothing to report, and the returned pot itself serves as the
      // result.
      const { pot, txHash, markSeen } = await pay(order, { user, wallet, help })
      const payment: PacketPayment | null = txHash
        ? { userId: user.id, packetId: pot.id, txHash }
        : null
      setFunding({ status: 'verifying' })
      const packet = payment ? await waitUntilOpen(payment, isActive) : pot
      // Until the user sees the result, the same order means the same packet.
      if (isMounted.current) await markSeen()
      // After an unmount or a session change, a null packet doesn't mean a timeout, so no result
      // is shown.
      if (!isActive()) return
      if (packet) finish(packet)
      else if (payment) setFunding({ status: 'slow', payment, isAsking: false, error: '' })
    } catch (error) {
      fail(error)
    }
  }

  async function checkAgain() {
    // Only a slow payment can be asked about, and one report at a time.
    if (funding.status !== 'slow' || funding.isAsking) return
    setFunding({ ...funding, isAsking: true, error: '' })
    try {
      const packet = await reportPayment(funding.payment)
      if (packet) finish(packet)
      else setFunding({ ...funding, isAsking: false, error: '' })
    } catch (error) {
      // The state stays `slow` with its payment after a temporary error, so the user can ask
      // again.
      if (!isRefused(error)) {
        return setFunding({ ...funding, isAsking: false, error: paymentErrText(error, t) })
      }
      fail(error)
    }
  }

  return { funding, reset: () => setFunding({ status: 'idle' }), submit, checkAgain }
}
