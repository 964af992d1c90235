import { z } from 'zod'
import { maybe, pageSize } from '../fields'

/** Position in a list that is sorted by time. */
export type Place = { at: number; id: number }

/** Encodes a position for use in a URL. */
const cursorOf = ({ at, id }: Place) => `${at}-${id}`

export const place = z
  .string()
  .regex(/^\d{1,15}-\d{1,15}$/)
  .transform((cursor): Place => {
    const [at = 0, id = 0] = cursor.split('-').map(Number)
    return { at, id }
  })

/** Query parameters of paginated lists. */
export const pages = { cursor: maybe(place), limit: pageSize(20, 100) }

const NEWEST: Place = { at: Number.MAX_SAFE_INTEGER, id: 0 }

const CHUNK = 60

type Wanted<Row> = {
  cursor?: Place
  limit: number
  /** Reads rows before a position, newest first. */
  read: (before: Place, count: number) => Row[]
  isShown: (row: Row) => boolean
}

/** Fills a page with rows that the reader may see. Returns it with the position of the next page. */
export function pageOf<Row extends Place>({ cursor, limit: size, read, isShown }: Wanted<Row>) {
  const shown: Row[] = []
  let before = cursor ?? NEWEST
  while (shown.length <= size) {
    const rows = read(before, CHUNK)
    shown.push(...rows.filter(isShown))
    const last = rows.at(-1)
    if (!last || rows.length < CHUNK) break
    before = last
  }
  const rows = shown.slice(0, size)
  const [first] = rows
  const last = rows.at(-1)
  return {
    rows,
    nextCursor: last && shown.length > size ? cursorOf(last) : null,
    /** Rows after this position are new. */
    newest: first ? cursorOf(first) : null,
  }
}
