import type { ListedConversation, MessageType, StoredMessage } from '../../api/im'
import type { RedpacketCardPayload } from '../../redpacket/packets/cardPayload'

export type { GroupLive } from '../../api/im'

/** One entry of the conversation list, as it is also kept on the device. */
export type Conversation = ReturnType<typeof mapConv>

export type QuotedMessage = { seq: number; text: string; sender: string | null }

export type ChatMessage = {
  /** The service's id; a copy that was not accepted yet has none. */
  id?: number
  convId: number
  /** The place in the conversation; a copy that was not accepted yet has none. */
  seq?: number
  /** 0 is a group's assistant. */
  senderId: number
  type: MessageType
  /** Plain text for "text" and "system", else the JSON text of a body; null once taken back. */
  body: string | null
  clientMsgId: string
  createdAt: string
  replyTo: QuotedMessage | null
  mentions?: number[]
  /** Hidden after a report. */
  moderated: boolean
  /** Not its sender took it back. */
  removed?: boolean
  /** What the sender is called in the group; with what is new alone. */
  senderName?: string
  /** The rest is known on this device only. */
  /** When the service took it, by this device's own clock. */
  acceptedAt?: number
  pending?: boolean
  failed?: boolean
  failReason?: string
}

/** Names a row of the message list, and what is selected in it. */
export const messageKey = ({ senderId, clientMsgId, seq }: ChatMessage) =>
  clientMsgId ? `${senderId} ${clientMsgId}` : `seq-${seq}`

export type ImageBody = { url: string; w: number; h: number; thumb?: string }
/** `dur` is in whole seconds, here and in a video. */
type VoiceBody = { url: string; dur: number }
export type VideoBody = { url: string; dur: number; w: number; h: number; thumb?: string }
export type FileBody = { url: string; name: string; size: number; mime: string }
export type TokenBody = {
  chain: string
  contract: string
  symbol: string
  name?: string
  logo?: string
}
export type ContactBody = {
  userId: number
  handle?: string | null
  displayName?: string | null
  avatarUrl?: string | null
}
/** The service adds all but the code. */
export type LiveBody = {
  code: string
  title?: string
  coverUrl?: string
  hostUserId?: number
  hostName?: string
  hostAvatar?: string
}
/** The service adds all but the id. */
export type GroupBody = {
  convId: number
  title?: string
  avatarUrl?: string
  memberCount?: number
  intro?: string
  code?: string
}

/** What the JSON text in a message's body holds, by the type of the message. */
export type MessageBody = {
  image: ImageBody
  voice: VoiceBody
  video: VideoBody
  file: FileBody
  token: TokenBody
  contact: ContactBody
  live: LiveBody
  group: GroupBody
  redpacket: RedpacketCardPayload
}

export type MediaType = 'image' | 'voice' | 'video' | 'file'
export const isMedia = (type: ChatMessage['type']): type is MediaType =>
  ['image', 'voice', 'video', 'file'].includes(type)

/** They stand for a message in lists and quotes. They travel as they are; the view translates them. */
const TYPE_TAGS = {
  recall: '[消息已撤回]',
  image: '[图片]',
  voice: '[语音]',
  video: '[视频]',
  file: '[文件]',
  token: '[代币]',
  contact: '[个人名片]',
  live: '[直播]',
  group: '[社群]',
  redpacket: '[红包]',
} as const

export function previewOf({ type, body }: Pick<ChatMessage, 'type' | 'body'>): string {
  return type === 'text' || type === 'system' ? (body ?? '') : (TYPE_TAGS[type] ?? '')
}

/** What others wrote may hold anything, or be no record at all. */
export function readBody({ body }: Pick<ChatMessage, 'body'>): Record<string, unknown> | null {
  try {
    const record: unknown = JSON.parse(body ?? '')
    return record && !Array.isArray(record) ? Object(record) : null
  } catch {
    return null
  }
}

export function mapConv(listed: ListedConversation) {
  return {
    convId: Number(listed.convId),
    type: listed.type,
    title: listed.title ?? null,
    avatarUrl: listed.avatarUrl ?? null,
    /** The highest sequence number known. */
    lastSeq: Number(listed.lastSeq) || 0,
    /** The type's tag or the text of the last message. */
    lastMsgPreview: listed.lastMsgPreview ?? null,
    /** Who wrote it, when that is somebody else in a group. */
    lastMsgSender: listed.lastMsgSender ?? null,
    lastMsgAt: listed.lastMsgAt ?? null,
    unread: Number(listed.unread) || 0,
    muted: Boolean(listed.muted),
    pinned: Boolean(listed.pinned),
    /** The other one of a direct chat. */
    peer: listed.peer,
    /** My own name for a direct chat. */
    remark: listed.remark ?? null,
    myRole: listed.myRole,
  }
}

export function mapMsg(stored: StoredMessage): ChatMessage {
  return {
    id: Number(stored.id),
    convId: Number(stored.convId),
    seq: Number(stored.seq),
    senderId: Number(stored.senderId),
    type: stored.type,
    body: stored.body ?? null,
    clientMsgId: stored.clientMsgId ?? '',
    createdAt: stored.createdAt,
    replyTo: quotedIn(stored),
    ...(Array.isArray(stored.mentions) && { mentions: stored.mentions.map(Number) }),
    moderated: Boolean(stored.moderated),
    ...(stored.removed && { removed: true }),
    ...(stored.senderName && { senderName: String(stored.senderName) }),
  }
}

function quotedIn({ replyTo }: StoredMessage): QuotedMessage | null {
  if (typeof replyTo?.text !== 'string') return null
  const { seq, text, sender } = replyTo
  return { seq: Number(seq), text, sender: typeof sender === 'string' ? sender : null }
}
