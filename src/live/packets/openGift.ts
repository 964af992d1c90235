import { useSession } from '../../account/session'
import { Live } from '../../api/live'

type Detail = Awaited<ReturnType<typeof Live.redpacketDetail>>
export type OpenedGift = Detail & {
  /** The user's share; null if none was left, and undefined if the service did not answer. */
  mine: number | null | undefined
  /** The address that gets the share, if this claim returned it. */
  address?: string
  /** The user has no wallet that can receive the share. */
  lacksWallet: boolean
}

/** Claims a share, and returns all shares claimed so far. */
export async function openGift(packetId: number, myId: number | null): Promise<OpenedGift> {
  const { wallet } = useSession.getState()
  const response = await Live.claimRedpacket(packetId, wallet?.id).catch(() => undefined)
  const detail: Detail = await Live.redpacketDetail(packetId).catch(() => ({}))
  // If the user opens it again, the share is already claimed.
  const earlier = detail.claims?.find(({ userId }) => userId === myId)?.amount
  const claimed = response?.ok ? Number(response.amount) : undefined
  return {
    ...detail,
    mine: claimed ?? earlier ?? (response && null),
    address: response?.address,
    lacksWallet: response?.reason === 'no_payee',
  }
}
