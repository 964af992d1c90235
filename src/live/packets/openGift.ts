import { useSession } from '../../account/session'
import { Live } from '../../api/live'

type Detail = Awaited<ReturnType<typeof Live.redpacketDetail>>
export type OpenedGift = Detail & {
  /** My share; null when none was left for me, and undefined when the service did not answer. */
  mine: number | null | undefined
  /** Where my share is paid, as far as this claim told. */
  address?: string
  /** I have no wallet yet that may be paid. */
  lacksWallet: boolean
}

/** Claims a share for me and tells who else has one. */
export async function openGift(packetId: number, myId: number | null): Promise<OpenedGift> {
  const { wallet } = useSession.getState()
  const answer = await Live.claimRedpacket(packetId, wallet?.id).catch(() => undefined)
  const detail: Detail = await Live.redpacketDetail(packetId).catch(() => ({}))
  // Whoever opens it again has had a share before.
  const had = detail.claims?.find(({ userId }) => userId === myId)?.amount
  const claimed = answer?.ok ? Number(answer.amount) : undefined
  return {
    ...detail,
    mine: claimed ?? had ?? (answer && null),
    address: answer?.address,
    lacksWallet: answer?.reason === 'no_payee',
  }
}
