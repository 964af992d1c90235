import { ServiceError } from '../errors'

/** Where something stands in a list that is sorted by time. */
export type Place = { at: number; id: number }

/** A place as text that can stand in an address as it is. */
const cursorOf = ({ at, id }: Place) => `${at}-${id}`

export function placeOf(cursor: string | undefined, otherwise: Place): Place {
  if (!cursor) return otherwise
  const [, at, id] = cursor.match(/^(\d{1,15})-(\d{1,15})$/) ?? []
  if (!at || !id) throw new ServiceError(400, '请求参数有误', 'BAD_CURSOR')
  return { at: Number(at), id: Number(id) }
}

const NEWEST: Place = { at: Number.MAX_SAFE_INTEGER, id: 0 }

const CHUNK = 60

type Wanted<Row> = {
  cursor?: string
  limit?: string
  /** Rows older than a place, newest first. */
  read: (before: Place, count: number) => Row[]
  isShown: (row: Row) => boolean
}

/** One full page of what the reader may see, and where the next one begins. */
export function pageOf<Row extends Place>({ cursor, limit, read, isShown }: Wanted<Row>) {
  const size = Math.min(100, Math.max(1, Number(limit) || 20))
  const shown: Row[] = []
  let before = placeOf(cursor, NEWEST)
  while (shown.length <= size) {
    const rows = read(before, CHUNK)
    shown.push(...rows.filter(isShown))
    const last = rows.at(-1)
    if (!last || rows.length < CHUNK) break
    before = last
  }
  const rows = shown.slice(0, size)
  const last = rows.at(-1)
  return { rows, nextCursor: last && shown.length > size ? cursorOf(last) : null }
}
