import { useSession } from '../../account/session'
import { Rp } from '../../api/redpacket'
import { rpErrKey } from './errorTexts'

/** The transfer that pays for a packet. */
export type PacketPayment = { userId: number; packetId: number; txHash: string }

/** The service will never take this payment. Any other failure says nothing about it. */
export const isRefused = (error: unknown) => !['', 'internal', 'tooFast'].includes(rpErrKey(error))

/**
 * Tells the service about a payment. Answers the packet once everybody can grab from it, and null while the
 * chain has not confirmed the payment. Where the app ends first, the service finds out by itself.
 */
export async function reportPayment({ userId, packetId, txHash }: PacketPayment) {
  // To anybody else the service would say that it is not theirs.
  if (useSession.getState().user?.id !== userId) return null
  const { state, packet } = await Rp.fund(packetId, txHash)
  if (state === 'failed') throw Object.assign(new Error(state), { errKey: 'rp.err.fundFailed' })
  return state === 'active' ? packet : null
}
