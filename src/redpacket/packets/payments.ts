import { useSession } from '../../account/session'
import { Rp } from '../../api/redpacket'
import { rpErrKey } from './errorTexts'

/** The transfer that pays for a packet. */
export type PacketPayment = { userId: number; packetId: number; txHash: string }

/** Returns whether the service has rejected this payment for good. Other errors are temporary. */
export const isRefused = (error: unknown) => !['', 'internal', 'tooFast'].includes(rpErrKey(error))

/**
 * Reports a payment to the service. Returns the packet when it is open, or null while the payment isn't
 * confirmed. If the app closes before, the service finds the payment by itself.
 */
export async function reportPayment({ userId, packetId, txHash }: PacketPayment) {
  // The service would reject the report of another user.
  if (useSession.getState().user?.id !== userId) return null
  const { state, packet } = await Rp.fund(packetId, txHash)
  if (state === 'failed') throw Object.assign(new Error(state), { errKey: 'rp.err.fundFailed' })
  return state === 'active' ? packet : null
}
