import type { MessageType } from '../../src/api/im'
import type { Service } from '../context'
import { ServiceError } from '../errors'

const bad = () => new ServiceError(400, '请求参数有误', 'BAD_MESSAGE')

type Fields = Record<string, unknown>

function readFields(body: string): Fields {
  try {
    const fields = JSON.parse(body)
    if (fields && typeof fields === 'object') return fields
  } catch {
    // Refused below like everything else that is no record.
  }
  throw bad()
}

const word = (value: unknown, limit = 200) =>
  typeof value === 'string' && value ? value.slice(0, limit) : undefined

const size = (value: unknown) => (Number(value) > 0 ? Math.round(Number(value)) : 0)

/** What users may send. Only known fields pass, and the service tells who or what a card shows. */
export function messageBody(service: Service, type: MessageType, body: string, senderId: number) {
  const { db, people, uploads, rooms, chat } = service
  if (type === 'text') {
    const text = body.trim()
    if (!text || text.length > 5000) throw bad()
    return text
  }
  const fields = readFields(body)

  const stored = (address: unknown) => {
    if (!uploads.holds(address)) throw bad()
    return address
  }
  const picture = () => ({
    w: size(fields.w),
    h: size(fields.h),
    thumb: fields.thumb ? stored(fields.thumb) : undefined,
  })

  const made: Partial<Record<MessageType, () => Fields>> = {
    image: () => ({ url: stored(fields.url), ...picture() }),
    voice: () => ({ url: stored(fields.url), dur: size(fields.dur) }),
    video: () => ({ url: stored(fields.url), dur: size(fields.dur), ...picture() }),
    file: () => ({
      url: stored(fields.url),
      name: word(fields.name),
      size: size(fields.size),
      mime: word(fields.mime),
    }),
    token: () => {
      const chain = word(fields.chain, 40)
      if (!chain) throw bad()
      return {
        chain,
        contract: word(fields.contract) ?? '',
        symbol: word(fields.symbol, 40),
        name: word(fields.name),
        logo: word(fields.logo, 1000),
      }
    },
    contact: () => {
      const { userId, handle, displayName, avatarUrl } = people.person(Number(fields.userId))
      if (!handle) throw new ServiceError(404, '用户不存在', 'NO_USER')
      return { userId, handle, displayName, avatarUrl }
    },
    live: () => {
      const room = rooms.byCode(String(fields.code))
      if (!room) throw new ServiceError(404, '直播间不存在', 'NO_ROOM')
      const host = people.person(room.hostUserId)
      return {
        code: room.code,
        title: room.title,
        coverUrl: room.coverUrl ?? undefined,
        hostName: host.displayName ?? `@${host.handle}`,
        hostAvatar: host.avatarUrl ?? undefined,
      }
    },
    group: () => {
      const group = chat.group(Number(fields.convId))
      const listed = db.prepare('select 1 from conversations where id = ? and discoverable')
      if (!group || !(chat.role(group.convId, senderId) || listed.get(group.convId))) {
        throw new ServiceError(404, '群聊不存在', 'NO_GROUP')
      }
      const { convId, title, avatarUrl, memberCount, intro, code } = group
      return {
        convId,
        title,
        avatarUrl: avatarUrl ?? undefined,
        memberCount,
        intro: intro ?? undefined,
        code,
      }
    },
  }
  const make = Object.hasOwn(made, type) && made[type]
  if (!make) throw bad()
  return JSON.stringify(make())
}

/** The uploaded files that a message shows. */
export function filesOf({ type, body }: { type: string; body: string | null }): string[] {
  if (!['image', 'voice', 'video', 'file'].includes(type) || !body?.startsWith('{')) return []
  const { url, thumb } = JSON.parse(body)
  return [...new Set([url, thumb])].filter((address) => typeof address === 'string')
}
