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

const bad = () => new ServiceError(400, '请求参数有误', 'BAD_MESSAGE')

const longText = words(5000, 200)
const word = maybe(truncated())
const size = z
  .number()
  .min(0)
  .max(1e9)
  .transform((measure) => Math.round(measure))
  .catch(0)
const file = { url: text(1000) }
const picture = { w: size, h: size, thumb: maybe(text(1000)) }

/** The records in the bodies of everything that is not words. */
const forms = {
  image: z.object({ ...file, ...picture }),
  voice: z.object({ ...file, dur: size }),
  video: z.object({ ...file, dur: size, ...picture }),
  file: z.object({ ...file, name: word, size, mime: word }),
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

type Form = keyof typeof forms

export const sentTypes = ['text', ...(Object.keys(forms) as Form[])] as const

function read<Type extends Form>(type: Type, body: string): z.output<(typeof forms)[Type]> {
  try {
    return forms[type].parse(parseJson(body)) as z.output<(typeof forms)[Type]>
  } catch {
    throw bad()
  }
}

/** What users may send. Only known fields pass, and the service tells who or what a card shows. */
export function messageBody(service: Service, type: MessageType, body: string, senderId: number) {
  if (type !== 'text') return JSON.stringify(record(service, type, body, senderId))
  const { data } = longText.safeParse(body)
  if (!data) throw bad()
  return data
}

function record(service: Service, type: MessageType, body: string, senderId: number): object {
  const { db, people, uploads, rooms, chat } = service
  switch (type) {
    case 'image':
    case 'voice':
    case 'video':
    case 'file': {
      const fields: { url: string; thumb?: string } = read(type, body)
      const { url, thumb } = fields
      // What loads without a tap has to find room in every phone.
      const loaded = thumb ?? (type === 'image' || type === 'voice' ? url : undefined)
      if (!uploads.isUpload(url) || (loaded && !uploads.isSmallPicture(loaded))) throw bad()
      return fields
    }
    case 'token':
      return tokenFacts(service, read(type, body))
    case 'contact': {
      const { userId, handle, displayName, avatarUrl } = people.person(read(type, body).userId)
      if (!handle) throw new ServiceError(404, '用户不存在', 'NO_USER')
      return { userId, handle, displayName, avatarUrl }
    }
    case 'live': {
      const room = rooms.byCode(read(type, body).code)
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
      const group = chat.group(read(type, body).convId)
      const isListed = (id: number) =>
        db.row`select 1 from conversations where id = ${id} and discoverable`
      if (!group || !(chat.role(group.convId, senderId) || isListed(group.convId))) {
        throw new ServiceError(404, '群聊不存在', 'NO_GROUP')
      }
      return group
    }
    default:
      throw bad()
  }
}

/** Whoever shares an unknown contract cannot give it the name and looks of a coin that people trust. */
export function tokenFacts(
  { origin }: Service,
  { chain, contract, symbol }: z.output<typeof forms.token>,
) {
  const listed = findToken(chain.toUpperCase(), contract || 'NATIVE')
  const coin = listed && coinBySymbol(listed.symbol)
  if (!listed) return { chain, contract, symbol }
  return {
    chain,
    contract,
    symbol: listed.symbol,
    ...(coin && { name: coin.name, logo: `${origin}/logos/${coin.id}.png` }),
  }
}

/** Whom a card shows: it goes with the account. */
export function personOn({ rooms }: Service, { type, body }: Pick<NewMessage, 'type' | 'body'>) {
  if (type === 'contact') return Number(JSON.parse(body ?? '').userId)
  if (type === 'live') return rooms.byCode(JSON.parse(body ?? '').code)?.hostUserId
  return undefined
}

/** The uploaded files that a message shows. */
export function filesOf({ type, body }: { type: string; body: string | null }): string[] {
  if (!['image', 'voice', 'video', 'file'].includes(type) || !body?.startsWith('{')) return []
  const { url, thumb } = JSON.parse(body)
  return [...new Set([url, thumb])].filter((address) => typeof address === 'string')
}
