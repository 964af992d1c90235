import { useSession } from '../../account/session'
import { Live } from '../../api/live'
import { humanError } from '../../ui/humanError'

type Detail = Awaited<ReturnType<typeof Live.redpacketDetail>>
export type OpenedGift = Detail & {
  /** The user's share, from this or an earlier claim. */
  mine?: number
  /** The address that gets the share, if this claim returned it. */
  address?: string
  /** Why the user got no share: a source text, or the message of an error. */
  reason: string
}

/** Claims a share, and returns all shares claimed so far. */
export async function openGift(packetId: number, myId: number | null): Promise<OpenedGift> {
  const { wallet } = useSession.getState()
  let reason = '手慢了,红包已被抢光'
  const response = await Live.claimRedpacket(packetId, wallet?.id).catch((error) => {
    reason = humanError(error)
  })
  if (response?.reason === 'no_payee') {
    reason = '你还没有可以收款的钱包。新添加的钱包要满 24 小时才能收款。'
  }
  const detail: Detail = await Live.redpacketDetail(packetId).catch(() => ({}))
  // If the user opens it again, the share is already claimed.
  const earlier = detail.claims?.find(({ userId }) => userId === myId)
  const share = response?.ok ? response : earlier
  return { ...detail, mine: share && Number(share.amount), address: response?.address, reason }
}
