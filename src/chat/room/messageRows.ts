/*
 * Turns the messages of a room into list rows, leaving out blocked senders and deciding which rows
 * carry a time. Each message is compared with the last one kept, so the input must already be in
 * order.
 */
import { formatClock, formatShortDateTime, recentDay } from '../../format/times'
import { type ChatMessage, messageKey } from '../store/records'
import { isBlocked, type Room } from '../store/unreadIn'

export type MessageRow = {
  key: string
  message: ChatMessage
  /** The time above the first message after a pause, or of a day. */
  time: string | null
}

const PAUSE_MS = 300_000

/** Returns the rows of the message list, oldest first. */
export function messageRows(
  messages: readonly ChatMessage[],
  room: Room,
  t: (text: string) => string,
  now: Date,
): MessageRow[] {
  let previous: Date | null = null
  const rows: MessageRow[] = []
  for (const message of messages) {
    // Skipped before it can become the previous message, so a hidden message does not bridge a
    // pause.
    if (isBlocked(message.senderId, room)) continue
    const date = new Date(message.createdAt)
    const isAfterPause = !previous || date.getTime() - previous.getTime() > PAUSE_MS
    // The day of the month is enough: equal days in different months are far more than a pause
    // apart.
    const isNewDay = date.getDate() !== previous?.getDate()
    rows.push({
      key: messageKey(message),
      message,
      time: isAfterPause || isNewDay ? timeLabel(date, now, t) : null,
    })
    // Set for rows without a time too: messages at 9:00, 9:04 and 9:08 show only the first time.
    previous = date
  }
  return rows
}

/**
 * An unreadable date counts as a new day above, but gets null here, so the row has no time.
 */
function timeLabel(date: Date, now: Date, t: (text: string) => string): string | null {
  if (Number.isNaN(date.getTime())) return null
  const dayName = recentDay(date, now)
  if (dayName === '今天') return formatClock(date)
  return dayName ? `${t(dayName)} ${formatClock(date)}` : formatShortDateTime(date, now)
}
