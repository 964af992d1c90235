/*
 * Describes and checks the fields of new rooms and of changes to live ones. The schemas check
 * single values and refuse long or suspicious texts with the error codes of the app. `readPlan`
 * and `readChanges` then check what depends on several fields, the room or the group, and return
 * values in the form of the room's table. In a change, a missing field stays as it is and null
 * clears it.
 */
import { z } from 'zod'
import { digest } from '../account/secrets'
import { tokenFacts } from '../chat/bodies'
import type { Service } from '../context'
import { flag, id, list, maybe, name, text, truncated, whole } from '../fields'
import { checkName, checkTitle } from '../impersonation'
import { looksLikeScam } from '../scamFilter'
import { nowSec } from './core'
import { refuse } from './refuse'
import type { RoomRow } from './tables'

/** A text of a room with a maximum length; null if empty. */
const words = (maxLength: number) =>
  text(5000).transform((sent) => {
    // Counts code points instead of UTF-16 units, so a simple emoji counts as one character, not
    // two.
    if (Array.from(sent).length > maxLength) throw refuse('badParam')
    if (looksLikeScam(sent)) throw refuse('swindle')
    return sent || null
  })

const title = (maxLength: number, check: (name: string | null) => void) =>
  name(1000)
    .pipe(words(maxLength))
    .transform((sent) => {
      // The check gets null for an empty text. Its result is ignored, so it can refuse a name only
      // by throwing.
      check(sent)
      return sent
    })

const MAX_SEC = 24 * 3600

const micMode = z.enum(['approval', 'free', 'listen_only'])
const joinMode = z.enum(['public', 'private', 'password'])
const ticker = z.object({
  chain: text(40).min(1),
  contract: text(),
  symbol: text(40).min(1),
})

/**
 * An app without a name gets the host of its URL, cut to 24 characters.
 */
const dapp = z
  .object({
    name: title(24, checkName),
    url: z.url({ protocol: /^https$/ }).max(2000),
  })
  .transform(({ name, url }) => ({ name: name ?? new URL(url).host.slice(0, 24), url }))

/** Fields of both new and scheduled rooms. */
export const roomPlan = {
  title: title(80, checkTitle),
  intro: words(300).nullish(),
  micMode: micMode.default('approval'),
  joinMode: joinMode.default('public'),
  joinPass: maybe(truncated(32)),
}

export const newRoom = {
  ...roomPlan,
  announcement: words(500).nullish(),
  groupId: id.nullish(),
  autoPost: maybe(flag),
}

/** The settings of a live room; null clears one. */
export const roomChanges = {
  coverUrl: text(1000).nullish(),
  announcement: words(500).nullish(),
  micMode: micMode.optional(),
  joinMode: joinMode.optional(),
  endsAt: whole().nullish(),
  tickers: list(ticker, 10).nullish(),
  dapps: list(dapp, 5).nullish(),
  groupId: id.nullish(),
}

type Sent<Shape extends z.ZodRawShape> = z.output<z.ZodObject<Shape>>
export type RoomPlan = Pick<RoomRow, 'title' | 'intro' | 'micMode' | 'joinMode' | 'joinPass'>

export function readPlan({ intro = null, ...plan }: Sent<typeof roomPlan>): RoomPlan {
  const { title, joinMode } = plan
  // An empty string marks a password room without a password, which is refused below. Other modes
  // get null, so a password sent with them is dropped.
  const pass = joinMode === 'password' ? (plan.joinPass ?? '') : null
  if (!title || pass === '') throw refuse('badParam')
  // Only the digest is stored, and `checkPass` in the room routes compares digests.
  return { ...plan, title, intro, joinPass: pass && digest(pass) }
}

/** Recognises a repeated request, after a lost response. */
export const isSame = <Row extends object>(row: Row, fields: Partial<Row>) =>
  (Object.keys(fields) as (keyof Row)[]).every((field) => row[field] === fields[field])

/** Only the owner and admins can link a group. */
export function checkGroup({ chat }: Service, groupId: number, userId: number) {
  // An unknown group gives no role and is refused like a missing right.
  const role = chat.group(groupId) ? chat.role(groupId, userId) : null
  if (role !== 'owner' && role !== 'admin') throw refuse('noRight')
  chat.checkMayWrite(groupId, userId)
}

export function readChanges(
  service: Service,
  room: RoomRow,
  { tickers, dapps, ...change }: Sent<typeof roomChanges>,
): Partial<RoomRow> {
  const { coverUrl, joinMode, endsAt, groupId } = change
  if (coverUrl && !service.uploads.isSmallPicture(coverUrl)) throw refuse('badParam')
  // The password can't be sent with a change, so only a room that already has one can switch to
  // this mode.
  if (joinMode === 'password' && !room.joinPass) throw refuse('badParam')
  // The app has little space for the remaining time.
  if (endsAt && (endsAt <= nowSec() || endsAt > nowSec() + MAX_SEC)) throw refuse('badParam')
  // The rights of the host count here.
  if (groupId) checkGroup(service, groupId, room.hostUserId)
  // An empty list is stored as null, the same as clearing the field.
  const toJson = (entries?: object[] | null) => (entries?.length ? JSON.stringify(entries) : null)
  // Tickers and dapps are added only if they were sent. An undefined key would count as a change
  // when the route looks for an empty request.
  return {
    ...change,
    ...(tickers !== undefined && {
      tickers: toJson(tickers?.map((ticker) => tokenFacts(service, ticker))),
    }),
    ...(dapps !== undefined && { dapps: toJson(dapps) }),
  }
}
