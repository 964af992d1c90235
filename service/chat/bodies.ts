/*
 * Turns what a user sends into the body that is stored for a message. Text is only checked, while
 * other types are parsed by their schema and then rebuilt: files must be uploads, and cards are
 * filled with data looked up by the service. The functions at the end read stored bodies again to
 * find the person or the files that a message refers to.
 */
import { z } from 'zod'
import type { MessageType } from '../../src/api/im'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { id, maybe, text, truncated } from '../fields'
import { parseJson } from '../requests'
import { words } from '../social/words'
import { coinBySymbol } from '../wallet/coins'
import { findToken } from '../wallet/tokens'
import type { NewMessage } from './core'

const badMessage = () => new ServiceError(400, '请求参数有误', 'BAD_MESSAGE')

const longText = words(5000, 200)
const shortText = maybe(truncated())
/**
 * Never rejects a message: 12.6 becomes 13, and a missing, negative or too large number becomes 0.
 */
const size = z
  .number()
  .min(0)
  .max(1e9)
  .transform((measure) => Math.round(measure))
  .catch(0)
const file = { url: text(1000) }
const picture = { w: size, h: size, thumb: maybe(text(1000)) }

/** The JSON bodies of all message types except text. */
const schemas = {
  image: z.object({ ...file, ...picture }),
  voice: z.object({ ...file, dur: size }),
  video: z.object({ ...file, dur: size, ...picture }),
  file: z.object({ ...file, name: shortText, size, mime: shortText }),
  token: z.object({
    chain: text(40).min(1),
    contract: text()
      .nullish()
      .transform((contract) => contract ?? ''),
    symbol: maybe(truncated(40)),
  }),
  contact: z.object({ userId: id }),
  live: z.object({ code: text(20) }),
  group: z.object({ convId: id }),
}

type Form = keyof typeof schemas

/**
 * Derived from the schemas, so a new schema is accepted as a sendable type at once; createBody
 * then needs a case for it.
 */
export const sentTypes = ['text', ...(Object.keys(schemas) as Form[])] as const

/**
 * Broken JSON and wrong fields lead to the same 400 error. Fields that a schema doesn't list are
 * dropped, so a sender can't slip in a name or logo.
 */
function parse<Type extends Form>(type: Type, body: string): z.output<(typeof schemas)[Type]> {
  try {
    return schemas[type].parse(parseJson(body)) as z.output<(typeof schemas)[Type]>
  } catch {
    throw badMessage()
  }
}

/**
 * Validates the body of a user's message. The service adds the details of cards itself, so that nobody can
 * fake them.
 */
export function messageBody(service: Service, type: MessageType, body: string, senderId: number) {
  if (type !== 'text') return JSON.stringify(createBody(service, type, body, senderId))
  const { data } = longText.safeParse(body)
  // Also rejects a text that is empty after validation.
  if (!data) throw badMessage()
  return data
}

function createBody(service: Service, type: MessageType, body: string, senderId: number): object {
  const { db, people, uploads, rooms, chat } = service
  switch (type) {
    case 'image':
    case 'voice':
    case 'video':
    case 'file': {
      const fields: { url: string; thumb?: string } = parse(type, body)
      const { url, thumb } = fields
      // Apps load these files automatically, so limit their size.
      const preloaded = thumb ?? (type === 'image' || type === 'voice' ? url : undefined)
      // An image without a thumb is loaded itself, so its url must pass both checks. A video
      // without a thumb, or a plain file, only has to be an upload.
      if (!uploads.isUpload(url) || (preloaded && !uploads.isSmallPicture(preloaded)))
        throw badMessage()
      return fields
    }
    case 'token':
      return tokenFacts(service, parse(type, body))
    case 'contact': {
      const { userId, handle, displayName, avatarUrl } = people.person(parse(type, body).userId)
      // An account without a handle is treated like one that doesn't exist.
      if (!handle) throw new ServiceError(404, '用户不存在', 'NO_USER')
      return { userId, handle, displayName, avatarUrl }
    }
    case 'live': {
      // Only the code comes from the sender. Title, cover and host are copied from the room as
      // they are at this moment.
      const room = rooms.byCode(parse(type, body).code)
      if (!room) throw new ServiceError(404, '直播间不存在', 'NO_ROOM')
      const { code, title, coverUrl, hostUserId } = room
      const { displayName, handle, avatarUrl: hostAvatar } = people.person(hostUserId)
      return {
        code,
        title,
        coverUrl,
        hostUserId,
        hostName: displayName ?? `@${handle}`,
        hostAvatar,
      }
    }
    case 'group': {
      const group = chat.group(parse(type, body).convId)
      const isListed = (id: number) =>
        db.row`select 1 from conversations where id = ${id} and discoverable`
      // Members may share their group, and others only a discoverable one. A hidden group gives
      // the same 404 as a missing one.
      if (!group || !(chat.role(group.convId, senderId) || isListed(group.convId))) {
        throw new ServiceError(404, '群聊不存在', 'NO_GROUP')
      }
      return group
    }
    default:
      throw badMessage()
  }
}

/**
 * Returns the data of a token card. Only listed tokens get a name and a logo, so that others can't imitate
 * them.
 */
export function tokenFacts(
  { origin }: Service,
  { chain, contract, symbol }: z.output<typeof schemas.token>,
) {
  // Looks up the chain in upper case and an empty contract as NATIVE, but the card keeps both as
  // they were sent.
  const listed = findToken(chain.toUpperCase(), contract || 'NATIVE')
  const coin = listed && coinBySymbol(listed.symbol)
  // An unlisted token keeps the sender's symbol but gets no name or logo; for a listed one, the
  // listed symbol replaces it.
  if (!listed) return { chain, contract, symbol }
  return {
    chain,
    contract,
    symbol: listed.symbol,
    ...(coin && { name: coin.name, logo: `${origin}/logos/${coin.id}.png` }),
  }
}

/** Returns the user in a card. The message is deleted with their account. */
export function personInCard(
  { rooms }: Service,
  { type, body }: Pick<NewMessage, 'type' | 'body'>,
) {
  // Expects a body that messageBody has produced, since a null body would make JSON.parse throw.
  if (type === 'contact') return Number(JSON.parse(body ?? '').userId)
  // Gives undefined if the room can no longer be found.
  if (type === 'live') return rooms.byCode(JSON.parse(body ?? '').code)?.hostUserId
  return undefined
}

/** Returns the uploaded files in a message. */
export function filesOf({ type, body }: { type: string; body: string | null }): string[] {
  // The check for "{" keeps bodies that are not JSON objects away from the parser.
  if (!['image', 'voice', 'video', 'file'].includes(type) || !body?.startsWith('{')) return []
  const { url, thumb } = JSON.parse(body)
  // The set removes a thumb that equals the url, and the filter removes a missing one.
  return [...new Set([url, thumb])].filter((address) => typeof address === 'string')
}
