/*
 * Describes the messenger's data and wraps its endpoints in `Im`, one function for each request.
 * Most calls go straight through the `im` client and return its promise, so errors reach the
 * caller. Response fields are mostly optional, and callers have to handle a missing list or
 * object. Files take another path: `uploadFile` wraps `sendFile` in the upload retry, and
 * `sendFile` builds its own headers, limits the waiting time and turns a bad response into an
 * `ApiError`.
 */
import { otaId } from '../platform/updates'
import { uploadFile } from '../platform/uploadFile'
import { ApiError } from './ApiError'
import { enc, im, query } from './service'
import type { UserBrief } from './social'
import { getToken, IM_BASE, parseJson, toFileUri, withUploadRetry } from './transport'

/** A conversation as the service lists it. */
export type ListedConversation = {
  /**
   * Ids and sequence numbers can arrive as text, while the requests below take numbers. Convert
   * them before comparing or sending: as text, "10" sorts before "9".
   */
  convId: number | string
  type: 'single' | 'group'
  title?: string | null
  avatarUrl?: string | null
  lastSeq?: number | string
  lastMsgPreview?: string | null
  /** Sender, if it is another member of a group. */
  lastMsgSender?: string | null
  lastMsgAt?: string | null
  unread?: number | string
  /**
   * Can be a number instead of a boolean, so test for truthiness and not with `=== true`.
   */
  muted?: boolean | number
  pinned?: boolean | number
  peer?: UserBrief
  remark?: string | null
  myRole?: GroupRole
}

export type MessageType =
  | 'text'
  | 'system'
  | 'recall'
  | 'image'
  | 'voice'
  | 'video'
  | 'file'
  | 'token'
  | 'contact'
  | 'live'
  | 'group'
  | 'redpacket'

/** A message as the service stores it. */
export type StoredMessage = {
  id: number | string
  convId: number | string
  /**
   * Position used for paging, read marks and replies. Recalling and reporting a message take its
   * `id` instead.
   */
  seq: number | string
  /** 0 for a group's assistant. */
  senderId: number | string
  type: MessageType
  /** Plain text for text messages, JSON for all other types. */
  body?: string | null
  clientMsgId?: string
  createdAt: string
  /**
   * Carries the quoted text and sender along, so a quote can be shown even if the original message
   * isn't loaded.
   */
  replyTo?: { seq: number; text: string; sender: string | null } | null
  mentions?: (number | string)[]
  moderated?: boolean
  /** Deleted by somebody other than its sender. */
  removed?: boolean
  /** The sender's nickname in the group. Only in new messages. */
  senderName?: string
}

export type NewMessage = {
  convId: number
  /**
   * The caller has to supply this id. In a stored message it is optional, so don't rely on finding
   * it there.
   */
  clientMsgId: string
  type: MessageType
  body: string
  /**
   * The `seq` of the quoted message, not its `id`.
   */
  replyToSeq?: number
  mentions?: number[]
}

export type GroupRole = 'owner' | 'admin' | 'member'
export type JoinMode = 'public' | 'apply' | 'token' | 'paid'

/** New members must hold at least `min` of this token. */
export type GroupToken = {
  chain: string
  contract: string
  symbol: string
  decimals: number
  /** Decimal text in whole units. */
  min?: string
}

/** The token and amount that a user needs to join a group. */
export type MissingToken = GroupToken & { missing: string }

export type GroupTicker = {
  chain: string
  contract: string
  symbol: string
  name?: string
  logo?: string
}

/**
 * `updateGroup` takes any subset of these. Null is a value of its own for `token`, `sceneDapp` and
 * `aiWelcome`, and differs from leaving the field out.
 */
export type GroupSettings = {
  title: string
  intro: string
  announcement: string
  avatarUrl: string
  joinMode: JoinMode
  muteAll: boolean
  forbidAdd: boolean
  sceneSwap: boolean
  sceneDapp: { name: string; url: string } | null
  aiEnabled: boolean
  aiQa: boolean
  aiModerate: boolean
  aiWelcome: string | null
  token: GroupToken | null
  tickers: GroupTicker[]
}

/**
 * Every setting can be absent here, so a missing field means unknown rather than off.
 */
export type GroupDetail = Partial<GroupSettings> & {
  /** The share code. */
  code?: string
  memberCount?: number
  ownerId?: number
  myRole?: GroupRole
  myCard?: string
  remark?: string
  pinned?: boolean
  muted?: boolean
  /** 0 or absent: messages are kept forever. */
  retentionSec?: number
  /** Direct chats only: messages are deleted after reading. */
  burn?: boolean
}

export type GroupMember = {
  userId: number
  handle?: string
  displayName?: string
  /** Nickname in the group. */
  card?: string
  avatarUrl?: string
  role: GroupRole
  /**
   * Typed as unknown, so its form has to be checked before it is used as a time.
   */
  mutedUntil?: unknown
}

export type GroupSummary = {
  convId: number
  title?: string
  avatarUrl?: string
  intro?: string
  joinMode?: JoinMode
  memberCount?: number
  token?: { symbol: string; min?: string } | null
  joined?: boolean
  code?: string
}

export type GroupLive = {
  code: string
  title?: string
  hostName?: string
  hostAvatar?: string
  hostUserId?: number
}

/** Counts of users who were added, need approval, got an invitation, or lack the required token. */
export type InviteOutcome = Partial<
  Record<'added' | 'pending' | 'invited' | 'notEligible' | 'skipped', number>
>

/** A request to join a group or to become friends. */
export type PersonRequest = UserBrief & { note?: string }

/**
 * `type` selects the variant: a single chat names its peer by id or handle, while a group needs
 * its title, join mode and first members.
 */
type NewConversation =
  | { type: 'single'; peerUserId?: number; peerHandle?: string }
  | {
      type: 'group'
      /** Idempotency key. */
      clientId: string
      title: string
      intro?: string
      avatarUrl?: string
      joinMode: JoinMode
      discoverable: boolean
      token: GroupToken | null
      memberUserIds: number[]
    }

export type MediaUploadMeta = {
  kind: 'image' | 'voice' | 'video' | 'file'
  mime?: string
  name?: string
}

type Groups = { groups?: GroupSummary[] }

type Span = { afterSeq?: number | null; beforeSeq?: number | null; limit?: number }

/**
 * Common path of the requests about one conversation. The id is a number and needs no encoding.
 */
const conversation = (convId: number) => `/conversations/${convId}`

export const Im = {
  conversations: () => im.get<{ conversations?: ListedConversation[] }>('/conversations'),
  // Without `limit` a call asks for 50 messages; `afterSeq` and `beforeSeq` set the bounds of the
  // span.
  messages: (convId: number, { afterSeq, beforeSeq, limit = 50 }: Span = {}) =>
    im.get<{ messages?: StoredMessage[] }>(
      `/messages${query({ convId, afterSeq, beforeSeq, limit })}`,
    ),
  send: (message: NewMessage) => im.post<{ message?: StoredMessage }>('/messages', message),
  read: (convId: number, seq: number) => im.post('/read', { convId, seq }),
  /** Messages before `fromSeq` were not displayed yet. */
  burn: (convId: number, upToSeq: number, fromSeq: number) =>
    im.post('/burn', { convId, upToSeq, fromSeq }),
  typing: (convId: number) => im.post('/typing', { convId }),
  recall: (convId: number, messageId: number) => im.post('/recall', { convId, messageId }),

  createConversation: (fields: NewConversation) =>
    im.post<{ convId?: number; invited?: number }>('/conversations', fields),
  groupDetail: (convId: number) => im.get<{ group?: GroupDetail }>(conversation(convId)),
  updateGroup: (convId: number, changes: Partial<GroupSettings>) =>
    im.patch(conversation(convId), changes),
  setRetention: (
    convId: number,
    setting: { retentionSec: number } | { burn: boolean; burnScope?: 'new' | 'all' },
  ) => im.post(`${conversation(convId)}/retention`, setting),
  setRemark: (convId: number, remark: string) =>
    im.post(`${conversation(convId)}/remark`, { remark }),
  setCard: (convId: number, card: string) => im.post(`${conversation(convId)}/card`, { card }),
  pin: (convId: number, pinned: boolean) => im.post(`${conversation(convId)}/pin`, { pinned }),
  mute: (convId: number, muted: boolean) => im.post(`${conversation(convId)}/mute`, { muted }),
  clearHistory: (convId: number) => im.post(`${conversation(convId)}/clear`, {}),
  leave: (convId: number) => im.post(`${conversation(convId)}/leave`, {}),

  members: (convId: number) =>
    im.get<{
      members?: GroupMember[]
      /** Senders of messages who have left the group. */
      former?: UserBrief[]
    }>(`${conversation(convId)}/members`),
  addMembers: (convId: number, fields: { memberUserIds: number[] }) =>
    im.post<{ invited?: number }>(`${conversation(convId)}/members`, fields),
  inviteMembers: (convId: number, memberUserIds: number[]) =>
    im.post<InviteOutcome>(`${conversation(convId)}/invite`, { memberUserIds }),
  // `minutes` of 0 becomes undefined, the same as giving no duration.
  memberAction: (
    convId: number,
    userId: number,
    action: 'promote' | 'demote' | 'mute' | 'unmute' | 'remove',
    minutes?: number,
  ) =>
    im.post(`${conversation(convId)}/members/${userId}`, {
      action,
      minutes: minutes || undefined,
    }),
  // An empty note or code is sent as undefined, so text fields can be passed on unchanged. Check
  // the response: a resolved call can mean `pending` instead of `joined`.
  joinGroup: (convId: number, note?: string | null, code?: string | null) =>
    im.post<{ joined?: boolean; pending?: boolean; message?: string }>(
      `${conversation(convId)}/join`,
      { note: note || undefined, code: code || undefined },
    ),
  joinRequests: (convId: number) =>
    im.get<{ requests?: PersonRequest[] }>(`${conversation(convId)}/requests`),
  decideRequest: (convId: number, userId: number, action: 'approve' | 'reject') =>
    im.post(`${conversation(convId)}/requests/${userId}`, { action }),
  groupLives: (convId: number) => im.get<{ lives?: GroupLive[] }>(`${conversation(convId)}/lives`),

  recommendedGroups: () => im.get<Groups>('/groups/recommended'),
  officialGroups: () => im.get<Groups>('/groups/official'),
  // Typed text goes through `enc`, because characters such as "&" or "#" would otherwise end the
  // parameter.
  searchGroups: (text: string) => im.get<Groups>(`/groups/search?q=${enc(text)}`),
  groupByCode: (code: string) => im.get<{ group?: GroupSummary }>(`/groups/by-code/${enc(code)}`),

  friends: () => im.get<{ friends?: UserBrief[] }>('/friends'),
  friendStatus: (userId: number) =>
    im.get<{ status?: string }>(`/friends/status${query({ userId })}`),
  // A resolved call doesn't mean that the two are friends now; `friended` and `already` tell the
  // outcome.
  friendRequest: (fields: { peerUserId: number; sourceConvId?: number }) =>
    im.post<{ friended?: boolean; already?: boolean }>('/friends/request', fields),
  friendRequests: () => im.get<{ requests?: PersonRequest[] }>('/friends/requests'),
  friendRequestCount: () => im.get<{ count?: number }>('/friends/requests/count'),
  decideFriend: (userId: number, action: 'accept' | 'reject') =>
    im.post(`/friends/requests/${userId}`, { action }),
  block: (userId: number) => im.post('/block', { userId }),
  unblock: (userId: number) => im.post('/unblock', { userId }),
  blocks: () => im.get<{ blocked?: number[]; users?: UserBrief[] }>('/blocks'),
  /** Has a short timeout, because a screen waits for it. */
  sharedGroups: (userId: number) =>
    im.get<Groups>(`/shared-groups${query({ userId })}`, undefined, 3_000),
  report: (report: {
    convId: number
    targetUserId: number
    messageId?: number
    reason: 'spam' | 'harassment' | 'scam' | 'other'
  }) => im.post('/report', report),

  /** Uploads the content of a data URL. */
  upload: (data: string, options?: { kind?: string; name?: string }) =>
    withUploadRetry(() => im.post<{ url?: string }>('/upload', { data, ...options }, 90_000)),
  /** Uploads a local file without loading it into memory. */
  uploadFile: (path: string, meta: MediaUploadMeta) =>
    withUploadRetry(() => sendFile(toFileUri(path), meta)),
}

/**
 * Two minutes for each call of `sendFile`. The timer is created inside it, so a repeated attempt
 * gets the full time again.
 */
const FILE_TIMEOUT_MS = 120_000

/**
 * The request body is the file itself, so its kind, type and name travel in headers. The name is
 * encoded because a header can't carry every character of a file name.
 */
async function sendFile(uri: string, { kind, mime = '', name = '' }: MediaUploadMeta) {
  // Read anew on each call, before the timer starts. Without a token the authorization header is
  // left out.
  const token = await getToken()
  const { status, body } = await beforeTimeout(
    uploadFile(`${IM_BASE}/v1/im/upload-bin`, uri, {
      'content-type': 'application/octet-stream',
      'x-media-kind': kind,
      'x-media-mime': mime,
      'x-media-name': enc(name),
      'x-app-update-id': otaId() ?? 'embedded',
      ...(token ? { authorization: `Bearer ${token}` } : {}),
    }),
  )
  // The body may not be usable JSON, hence the null in the type and the `?.` below.
  const response = parseJson(body) as { url?: string; message?: string; code?: unknown } | null
  // A success status alone isn't enough: 200 without a `url` also ends in the error below.
  // Repeating `url` in the result makes it a definite string for callers.
  if (status >= 200 && status < 300 && response?.url) return { ...response, url: response.url }
  // Keeps the status and the service's code on the error, so callers can tell failures apart.
  throw new ApiError(response?.message || 'upload failed', status, response?.code)
}

/** Rejects after a timeout. The upload itself can't be stopped, so its late result is ignored. */
function beforeTimeout<T>(transfer: Promise<T>): Promise<T> {
  // The first outcome settles this promise, and later calls of `resolve` or `reject` have no
  // effect.
  return new Promise((resolve, reject) => {
    // This 408 is set on the device and not sent by the service. It gives a timeout the same error
    // class as a refused upload.
    const timer = setTimeout(() => reject(new ApiError('upload timeout', 408)), FILE_TIMEOUT_MS)
    // `then` handles both outcomes, so the chain behind it doesn't reject a second time when the
    // transfer fails. Clearing the timer keeps it from running on after a finished upload.
    transfer.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
