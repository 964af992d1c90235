import type { LiveSeat } from '../../api/live'
import { fmtT } from '../../i18n/i18n'

export type Lookup = (text: string) => string

/** What somebody is called everywhere in a room: on a seat, in a list and beside their words. */
export function seatName(
  { name, userId }: Pick<LiveSeat, 'userId'> & { name?: string | null },
  myId: number | null | undefined,
  t: Lookup,
): string {
  const isMe = userId === myId
  // Nobody knows the handle by heart that they were given.
  if (name && !(isMe && name.startsWith('@'))) return name
  return isMe ? t('我') : fmtT(t('用户{id}'), { id: String(userId).slice(-4) })
}
