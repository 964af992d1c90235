import type { LiveSeat } from '../../api/live'
import { fmtT } from '../../i18n/i18n'

export type Lookup = (text: string) => string

/** What somebody is called everywhere in a room: on a seat, in a list and beside their words. */
export function liveName(
  { name, userId }: Pick<LiveSeat, 'userId'> & { name?: string | null },
  myId: number | null | undefined,
  t: Lookup,
): string {
  if (name) return name
  return userId === myId ? t('我') : fmtT(t('用户{id}'), { id: String(userId).slice(-4) })
}
