import type { LiveSeat } from '../../api/live'
import { fmtT } from '../../i18n/i18n'

export type Lookup = (text: string) => string

/** Returns the name of a member for seats, lists and the chat. */
export function seatName(
  { name, userId }: Pick<LiveSeat, 'userId'> & { name?: string | null },
  myId: number | null | undefined,
  t: Lookup,
): string {
  const isMe = userId === myId
  // Users may not know their generated handle.
  if (name && !(isMe && name.startsWith('@'))) return name
  return isMe ? t('我') : fmtT(t('用户{id}'), { id: String(userId).slice(-4) })
}
