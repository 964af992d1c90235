import { Live } from '../../api/live'

type Detail = Awaited<ReturnType<typeof Live.redpacketDetail>>
export type OpenedGift = Detail & {
  /** My share; null when none was left for me, and undefined when the service did not answer. */
  mine: number | null | undefined
}

/** Claims a share for me and tells who else has one. */
export async function openGift(packetId: number, myId: number | null): Promise<OpenedGift> {
  const answer = await Live.claimRedpacket(packetId).catch(() => undefined)
  const detail: Detail = await Live.redpacketDetail(packetId).catch(() => ({}))
  // Whoever opens it again has had a share before.
  const had = detail.claims?.find(({ userId }) => userId === myId)?.amount
  const claimed = answer?.ok ? Number(answer.amount) : undefined
  return { ...detail, mine: claimed ?? had ?? (answer && null) }
}
