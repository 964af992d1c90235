import AsyncStorage from '@react-native-async-storage/async-storage'
import { useSession } from '../../account/session'
import { cacheKey } from '../../account/sessionCache'
import { type Redpacket, Rp } from '../../api/redpacket'
import { rpErrKey } from './errorTexts'

/** The transfer that pays for a packet. */
export type Payment = { userId: number; packetId: number; txHash: string }

// The service does not know of these yet. Should the app end now, it hears of them next time.
const keyOf = ({ userId, packetId }: Payment) => cacheKey.packetPayments(userId) + packetId

/** To be called as soon as the money has left the wallet. */
export const keepPayment = (payment: Payment): Promise<void> =>
  AsyncStorage.setItem(keyOf(payment), payment.txHash).catch(() => {}) // it is reported right away

/** The service will never take this payment. Any other failure says nothing about it. */
export const isRefused = (error: unknown) => !['', 'internal', 'tooFast'].includes(rpErrKey(error))

/**
 * Tells the service about a payment, as often as needed. Answers the packet once everybody can grab
 * from it, and null while the chain has not confirmed the payment.
 */
export async function reportPayment(payment: Payment): Promise<Redpacket | null> {
  // To anybody else the service would say that it is not theirs.
  if (useSession.getState().user?.id !== payment.userId) return null
  const settle = () => AsyncStorage.removeItem(keyOf(payment)).catch(() => {}) // told twice: no harm
  try {
    const { state, packet } = await Rp.fund(payment.packetId, payment.txHash)
    if (state === 'failed') throw Object.assign(new Error(state), { errKey: 'rp.err.fundFailed' })
    if (state !== 'active') return null
    await settle()
    return packet
  } catch (error) {
    if (isRefused(error)) await settle()
    throw error
  }
}

/** Reports what the app could not report before it ended. */
export async function reportKeptPayments(): Promise<void> {
  const userId = useSession.getState().user?.id
  if (!userId) return
  const start = cacheKey.packetPayments(userId)
  const keys = (await AsyncStorage.getAllKeys()).filter((key) => key.startsWith(start))
  for (const key of keys) {
    const txHash = await AsyncStorage.getItem(key)
    const packetId = Number(key.slice(start.length))
    if (txHash) await reportPayment({ userId, packetId, txHash }).catch(() => {}) // or next time
  }
}
