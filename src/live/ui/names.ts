import type { LiveSeat } from '../../api/live'
import { fmtT } from '../../i18n/i18n'

export type Lookup = (text: string) => string

const lastDigits = (userId: number) => String(userId).slice(-4)

/** How a seat is named. */
export function seatName(
  { name, userId }: Pick<LiveSeat, 'name' | 'userId'>,
  myId: number | null | undefined,
  t: Lookup,
): string {
  if (name) return name
  return userId === myId ? t('我') : fmtT(t('用户{id}'), { id: lastDigits(userId) })
}

/** How the chat and the lists of members name somebody. */
export const memberName = (
  name: string | null | undefined,
  userId: number,
  myId: number | null | undefined,
  t: Lookup,
): string => name || (userId === myId ? t('我') : `#${lastDigits(userId)}`)
