import type { LiveDapp, LiveJoinMode, LiveTicker, MicMode } from '../../src/api/live'
import { digest } from '../account/secrets'
import { looksLikeSwindle } from '../chat/assistant'
import type { Service } from '../context'
import { nowSec } from './core'
import { refuse } from './refuse'
import type { RoomRow } from './tables'

const MIC_MODES: MicMode[] = ['approval', 'free', 'listen_only']
const JOIN_MODES: LiveJoinMode[] = ['public', 'private', 'password']
const MOST_TICKERS = 10
const MOST_DAPPS = 5

/** A text of a room's own; null when there is none. */
function words(value: unknown, limit: number): string | null {
  const text = typeof value === 'string' ? value.trim() : ''
  if (Array.from(text).length > limit) throw refuse('badParam')
  if (looksLikeSwindle(text)) throw refuse('badTexts')
  return text || null
}

function oneOf<Choice>(choices: Choice[], value: unknown): Choice {
  const chosen = choices.find((choice) => choice === value)
  if (chosen === undefined) throw refuse('badParam')
  return chosen
}

const short = (value: unknown, limit: number) =>
  typeof value === 'string' ? value.trim().slice(0, limit) : ''

const webAddress = (value: unknown) => {
  const url = typeof value === 'string' && URL.canParse(value) ? new URL(value) : null
  return url && /^https?:$/.test(url.protocol) && url.href.length <= 2000 ? url : null
}

function list<Item>(value: unknown, most: number, read: (entry: never) => Item): string | null {
  if (value === null) return null
  if (!Array.isArray(value) || value.length > most) throw refuse('badParam')
  return value.length ? JSON.stringify(value.map((entry) => read(Object(entry) as never))) : null
}

function ticker({ chain, contract, symbol, name, logo }: LiveTicker): LiveTicker {
  const [on, of] = [short(chain, 40), short(symbol, 40)]
  if (!on || !of) throw refuse('badParam')
  return {
    chain: on,
    contract: short(contract, 200),
    symbol: of,
    name: short(name, 100) || undefined,
    logo: webAddress(logo)?.href,
  }
}

function dapp({ name, url, logo }: LiveDapp): LiveDapp {
  const address = webAddress(url)
  if (address?.protocol !== 'https:') throw refuse('badParam')
  return {
    name: words(name, 24) ?? address.host.slice(0, 24),
    url: address.href,
    logo: webAddress(logo)?.href,
  }
}

export type RoomPlan = Pick<RoomRow, 'title' | 'intro' | 'micMode' | 'joinMode' | 'joinPass'>

/** What a room and a scheduled one have in common. */
export function readPlan(fields: Record<string, unknown>): RoomPlan {
  const title = words(fields.title, 80)
  const joinMode = oneOf(JOIN_MODES, fields.joinMode ?? 'public')
  const pass = short(fields.joinPass, 32)
  if (!title || (joinMode === 'password' && !pass)) throw refuse('badParam')
  return {
    title,
    intro: words(fields.intro, 300),
    micMode: oneOf(MIC_MODES, fields.micMode ?? 'approval'),
    joinMode,
    joinPass: joinMode === 'password' ? digest(pass) : null,
  }
}

/** Groups are linked by those who lead them. */
export function readGroup({ chat }: Service, value: unknown, userId: number): number | null {
  if (value === null || value === undefined) return null
  const groupId = Number(value)
  const role = chat.group(groupId) ? chat.role(groupId, userId) : null
  if (role !== 'owner' && role !== 'admin') throw refuse('noRight')
  return groupId
}

export const readAnnouncement = (value: unknown) => words(value, 500)

/** The settings that a host changes while the room runs; null clears one. */
export function readChanges(
  service: Service,
  room: RoomRow,
  fields: Record<string, unknown>,
): Partial<RoomRow> {
  const readers: { [field: string]: (value: unknown) => Partial<RoomRow> } = {
    coverUrl(value) {
      if (value !== null && !service.uploads.holds(value)) throw refuse('badParam')
      return { coverUrl: value }
    },
    announcement: (value) => ({ announcement: readAnnouncement(value) }),
    micMode: (value) => ({ micMode: oneOf(MIC_MODES, value) }),
    joinMode(value) {
      const joinMode = oneOf(JOIN_MODES, value)
      if (joinMode === 'password' && !room.joinPass) throw refuse('badParam')
      return { joinMode }
    },
    endsAt(value) {
      const endsAt = value === null ? null : Math.floor(Number(value))
      if (endsAt !== null && !(endsAt > nowSec())) throw refuse('badParam')
      return { endsAt }
    },
    tickers: (value) => ({ tickers: list(value, MOST_TICKERS, ticker) }),
    dapps: (value) => ({ dapps: list(value, MOST_DAPPS, dapp) }),
    groupId: (value) => ({ groupId: readGroup(service, value, room.hostUserId) }),
  }
  const known = Object.keys(fields).filter((field) => Object.hasOwn(readers, field))
  return Object.assign({}, ...known.map((field) => readers[field]?.(fields[field])))
}
