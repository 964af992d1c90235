import type { ListedConversation, MessageType, StoredMessage } from '../../api/im'
import type { RedpacketCardPayload } from '../../redpacket/packets/cardPayload'

export type { GroupLive } from '../../api/im'

/** An entry of the conversation list, which is also cached on the device. */
export type Conversation = ReturnType<typeof mapConv>

export type QuotedMessage = { seq: number; text: string; sender: string | null }

export type ChatMessage = {
  /** The service's id; unsent messages have none. */
  id?: number
  convId: number
  /** The position in the conversation; unsent messages have none. */
  seq?: number
  /** 0 is a group's assistant. */
  senderId: number
  type: MessageType
  /** Plain text for "text" and "system", else the JSON of a `MessageBody`; null after a recall. */
  body: string | null
  clientMsgId: string
  createdAt: string
  replyTo: QuotedMessage | null
  mentions?: number[]
  /** Hidden after a report. */
  moderated: boolean
  /** An admin removed it. */
  removed?: boolean
  /** The sender's name in the group. Only messages from the socket have it. */
  senderName?: string
  /** When the service accepted it, by this device's clock. This and the fields below are local. */
  acceptedAt?: number
  pending?: boolean
  failed?: boolean
  failReason?: string
}

/** The key of a row in the message list, and of a selected message. */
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
/** The app sends only the code; the service adds the rest. */
export type LiveBody = {
  code: string
  title?: string
  coverUrl?: string
  hostUserId?: number
  hostName?: string
  hostAvatar?: string
}
/** The app sends only the id; the service adds the rest. */
export type GroupBody = {
  convId: number
  title?: string
  avatarUrl?: string
  memberCount?: number
  intro?: string
  code?: string
}

/** The parsed `body` of a message, by message type. */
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

/** Shown for a message in lists and quotes. The service sends them in Chinese, the view translates them. */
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

/** Returns null if the body, which other people control, is no JSON object. */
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
    /** The text of the last message, or the tag of its type. */
    lastMsgPreview: listed.lastMsgPreview ?? null,
    /** The sender of the last message, if it is another group member. */
    lastMsgSender: listed.lastMsgSender ?? null,
    lastMsgAt: listed.lastMsgAt ?? null,
    unread: Number(listed.unread) || 0,
    muted: Boolean(listed.muted),
    pinned: Boolean(listed.pinned),
    /** The other person in a direct chat. */
    peer: listed.peer,
    /** The user's own name for a direct chat. */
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
