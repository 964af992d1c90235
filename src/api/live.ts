/*
 * Turns each action on live rooms, their player, screen shares, schedules and red packets into one
 * request. The types give the shapes of requests and answers but vanish at runtime: nothing here
 * checks an answer, so callers must cope with absent optional fields. The functions in `Live` keep
 * no state. They build a path and a body and hand both to the `live` client, with a room's path
 * always coming from `room`. Some answers feed later calls: joining can return voice credentials
 * and player snapshots, and starting an upload returns the id that completes it.
 */
import type { GroupTicker } from './im'
import { enc, live, query } from './service'

export type LiveRole = 'host' | 'cohost' | 'speaker' | 'listener'
/** "muted": a manager switched the microphone off. */
export type MicState = 'on' | 'off' | 'muted'
export type MicMode = 'approval' | 'free' | 'listen_only'
export type LiveJoinMode = 'public' | 'private' | 'password'
/**
 * An alias, not a copy: changing the group's ticker type also changes what rooms show and what
 * `update` sends.
 */
export type LiveTicker = GroupTicker
export type LiveDapp = { name: string; url: string }

/**
 * Undefined and null differ in the nullable fields: undefined says only that the answer left the
 * field out, while null is the cleared value that `LiveRoomChange` can send. Treating both alike
 * while merging answers could wipe a known value.
 */
export type LiveRoomInfo = {
  id: number
  code: string
  title: string
  announcement?: string | null
  coverUrl?: string | null
  hostUserId: number
  /** Only for users who have not entered yet. */
  hostName?: string
  /** "live" while the room runs. */
  status: string
  online?: number
  isOfficial?: boolean
  micMode?: MicMode
  joinMode?: LiveJoinMode
  /** Unix seconds. */
  endsAt?: number | null
  tickers?: LiveTicker[] | null
  groupId?: number | null
  dapps?: LiveDapp[] | null
}

export type LiveMember = { userId: number; name?: string; avatar?: string }

/**
 * Extends `LiveMember`, so a seat fits wherever a member is expected. `micState` and `chatMuted`
 * are independent: the first concerns the microphone, the second is about writing, and `muteSeat`
 * and `chatMute` set them separately.
 */
export type LiveSeat = LiveMember & {
  role: LiveRole
  micState: MicState
  canPresent?: boolean
  handRaised?: boolean
  chatMuted?: boolean
}

export type LiveMessage = {
  id?: number
  userId: number
  kind: 'text' | 'system' | 'redpacket' | 'image'
  content: string
  /**
   * Text or a number, so normalize it before comparing the times of two messages.
   */
  createdAt?: string | number
  senderName?: string | null
  senderAvatar?: string | null
  /** Idempotency key of the sending device. */
  clientKey?: string
}

/** Credentials for the voice channel. */
export type RtcAccess = {
  appId?: string
  channel: string
  token: string
  uid: number
  role?: string
  /** Unix seconds. */
  expireAt?: number
}

export type MediaKind = 'audio' | 'video' | 'pdf'

export type MediaItem = {
  id: number
  kind: MediaKind
  title?: string
  url?: string
  status: 'ready' | 'processing' | 'failed'
  /** The message key of a failure. */
  err?: string
  pages?: number
  pageBase?: string
  aspect?: number
  durationMs?: number | null
  isLive?: boolean
}

/** "main" is the stage, "bgm" background audio. */
export type PlayerSlot = 'main' | 'bgm'

/**
 * The position belongs to the moment `anchorAt` on the service's clock, so measure elapsed time
 * with that clock, from `serverNow` or `time`. If the phone runs 1000 ms ahead, using its own
 * clock makes the elapsed time 1000 ms too long. Compare `version` first: a snapshot with version
 * 4 that arrives after version 5 must be dropped.
 */
export type PlayerSnapshot = {
  slot: PlayerSlot
  /** Snapshots with a lower version than the current one are outdated. */
  version: number
  controllerId?: number | null
  state: 'playing' | 'paused' | 'stopped'
  /** Milliseconds; for a PDF the page. */
  anchorPos: number
  /** The service's clock, in milliseconds. */
  anchorAt: number
  rate?: number
  loop?: boolean
  intervalSec?: number
  media?: MediaItem | null
}

/**
 * `action` decides which other field is required, so the compiler rejects a "load" without
 * `mediaId`. The object is sent unchanged as the request body, so renaming a field here changes
 * what the service receives.
 */
export type PlayerCommand =
  | { action: 'load'; mediaId: number }
  | { action: 'play' | 'pause' | 'stop' | 'clear' }
  | { action: 'seek'; pos: number }
  | { action: 'rate'; rate: number }
  | { action: 'loop'; loop: boolean }
  | { action: 'page'; page: number }
  | { action: 'interval'; intervalSec: number }

export type PlayerConfig = {
  enabled?: boolean
  video?: boolean
  pdf?: boolean
  url?: boolean
  upload?: boolean
  limits?: {
    audioMB?: number
    videoMB?: number
    pdfMB?: number
    pdfPages?: number
    videoMaxKbps?: number
  }
}

type VideoSize = { width: number; height: number; fps: number; kbps: number }

/**
 * Arrives from `config` and, optionally, again from `screenStart`.
 */
export type ScreenConfig = {
  enabled?: boolean
  /** Speakers may share their screens, too. */
  guest?: boolean
  beatSec?: number
  maxMinutes?: number
  video?: VideoSize
  low?: VideoSize
}

/**
 * Only `active` is certain. Check `shareId` before passing it on to `screenWatch`.
 */
export type ScreenShareState = {
  active: boolean
  shareId?: number
  userId?: number
  screenUid?: number
  startedAt?: number
  maxMinutes?: number
  reason?: string
}

export type LiveSchedule = {
  id: number
  hostUserId: number
  hostAvatar?: string
  title: string
  /** Unix seconds. */
  scheduledAt: number
  remindCount?: number
  reminded?: boolean
  status?: string
  roomCode?: string
}

export type LiveHistoryRoom = {
  code: string
  title: string
  coverUrl?: string
  startedAt: number
  durationSec?: number
  participants?: number
  messages?: number
  hands?: number
  redpackets?: number
  redpacketClaims?: number
}

export type LinkedGroup = {
  convId: number
  title?: string
  code?: string
  isMember?: boolean
  memberCount?: number
  /** "apply": the owner approves new members. */
  joinMode?: string
  avatarUrl?: string | null
}

/**
 * Shared by rooms created now and scheduled ones, so a field added here is sent by both `create`
 * and `createSchedule`. The type accepts "password" without a `joinPass`; pairing them is up to
 * the caller.
 */
type RoomPlan = {
  title: string
  intro?: string
  micMode: MicMode
  joinMode: LiveJoinMode
  joinPass?: string
}
export type NewLiveRoom = RoomPlan & {
  announcement?: string
  groupId?: number
  autoPost: boolean
}
/** Starts at `scheduledAt`, in Unix seconds. */
export type NewLiveSchedule = RoomPlan & { scheduledAt: number }

/** One setting at a time; null clears it. */
export type LiveRoomChange =
  | { coverUrl: string }
  | { tickers: LiveTicker[] | null }
  | { micMode: MicMode }
  | { joinMode: LiveJoinMode }
  | { endsAt: number | null }
  | { announcement: string | null }
  | { groupId: number | null }
  | { dapps: LiveDapp[] | null }

/**
 * All the targets are optional, so the type also accepts a report that names only a reason.
 */
export type LiveReport = {
  /** One of the report sheet's reasons, as its Chinese source text. */
  reason: string
  messageId?: number
  targetUserId?: number
  mediaId?: number
  mediaPage?: number
}

/**
 * Returned by both `join` and `player`. A slot may be absent, so read each one separately.
 */
type LivePlayer = { main?: PlayerSnapshot; bgm?: PlayerSnapshot; serverNow?: number }

/** Codes also come from links and cards, so they are encoded: none can change the rest of the path. */
const room = (code: string) => `/rooms/${enc(code)}`

/**
 * Paths are relative to the client's base: "/rooms" goes out as "/api/live/v1/live/rooms". The
 * type arguments only tell the compiler what to expect in an answer.
 */
export const Live = {
  config: () => live.get<{ player?: PlayerConfig; screen?: ScreenConfig }>('/config'),
  // An empty search text is dropped from the address, so `hall('')` requests plain "/rooms", just
  // like a call without text.
  hall: (text?: string) => live.get<{ rooms?: LiveRoomInfo[] }>(`/rooms${query({ q: text })}`),
  create: (fields: NewLiveRoom) => live.post<{ room: LiveRoomInfo }>('/rooms', fields),
  // An empty password counts as none: the body is then `{}` rather than `{ pass: '' }`.
  join: (code: string, pass?: string) =>
    live.post<{
      room: LiveRoomInfo
      role?: LiveRole
      micState?: MicState
      rtc?: RtcAccess
      player?: LivePlayer
      screen?: ScreenShareState
    }>(`${room(code)}/join`, pass ? { pass } : {}),
  detail: (code: string) =>
    live.get<{
      room?: LiveRoomInfo
      seats?: LiveSeat[]
      /** Higher after each change of the seats; older services don't send it. */
      seatsVersion?: number
      online?: number
      myRole?: LiveRole
      screen?: ScreenShareState
    }>(room(code)),
  // Returns only voice credentials, unlike `join`, which also returns the room, role and player.
  // `rtc` may be missing, so keep the old credentials until a new set has arrived.
  token: (code: string) => live.post<{ rtc?: RtcAccess }>(`${room(code)}/token`, {}),
  update: (code: string, change: LiveRoomChange) => live.patch(room(code), change),
  /** The host also gets the co-hosts who left: they return with their role. */
  listeners: (code: string) =>
    live.get<{ listeners?: LiveMember[]; awayCohosts?: LiveMember[] }>(`${room(code)}/listeners`),
  linkedGroup: (code: string) => live.get<{ group?: LinkedGroup }>(`${room(code)}/group`),
  leave: (code: string) => live.post(`${room(code)}/leave`, {}),
  end: (code: string) => live.post(`${room(code)}/end`, {}),
  // "mine" stands where other paths have a room code, so this path is fixed and doesn't go through
  // `room`.
  myHistory: () => live.get<{ rooms?: LiveHistoryRoom[] }>('/rooms/mine/history'),
  /** The service's clock, in milliseconds. */
  time: () => live.get<{ now?: number }>('/time'),

  hand: (code: string, raise: boolean) => live.post(`${room(code)}/hand`, { raise }),
  takeSeat: (code: string) => live.post(`${room(code)}/seats/take`, {}),
  hands: (code: string) => live.get<{ hands?: LiveMember[] }>(`${room(code)}/hands`),
  // `decision` becomes the last part of the path, as in "/rooms/AB12/hands/7/approve". It needs no
  // encoding because its type allows just two plain words.
  decideHand: (code: string, userId: number, decision: 'approve' | 'reject') =>
    live.post(`${room(code)}/hands/${userId}/${decision}`, {}),
  invite: (code: string, userId: number) => live.post(`${room(code)}/invite/${userId}`, {}),
  leaveSeat: (code: string) =>
    live.post<{ seatsVersion?: number }>(`${room(code)}/seats/leave`, {}),
  removeSeat: (code: string, userId: number) =>
    live.post(`${room(code)}/seats/${userId}/remove`, {}),
  // Sends the wanted state instead of a toggle, so repeating a request can't ask for the opposite.
  muteSeat: (code: string, userId: number, mute: boolean) =>
    live.post(`${room(code)}/seats/${userId}/mute`, { mute }),
  // Take the microphone's state from the answer, which can also be "muted", instead of assuming
  // that `on` was granted. `seatsVersion` orders this against `detail`: after version 8 here, a
  // late `detail` with version 7 shows older seats. Check that it is present first, since
  // comparing with undefined is false either way.
  mic: (code: string, on: boolean) =>
    live.post<{ micState?: MicState; seatsVersion?: number }>(`${room(code)}/mic`, { on }),
  setCohost: (code: string, userId: number) => live.post(`${room(code)}/cohost/${userId}`, {}),
  // The same path as `setCohost`; only the method tells granting from revoking.
  revokeCohost: (code: string, userId: number) => live.delete(`${room(code)}/cohost/${userId}`),
  setPresenter: (code: string, userId: number, on: boolean) =>
    live.post(`${room(code)}/presenter/${userId}`, { on }),
  kick: (code: string, userId: number) => live.post(`${room(code)}/kick/${userId}`, {}),
  transfer: (code: string, userId: number) => live.post(`${room(code)}/transfer/${userId}`, {}),
  chatMute: (code: string, userId: number, mute: boolean) =>
    live.post(`${room(code)}/chatmute/${userId}`, { mute }),
  banned: (code: string) => live.get<{ banned?: LiveMember[] }>(`${room(code)}/banned`),
  unban: (code: string, userId: number) => live.post(`${room(code)}/unban/${userId}`, {}),

  /** Returns the newest page, or the page before a message. */
  messages: (code: string, beforeId?: number) =>
    live.get<{ messages?: LiveMessage[] }>(`${room(code)}/messages${query({ beforeId })}`),
  // `clientId` is the key under which this message is sent, so a retry must reuse it; a new one
  // would make the retry look like another message. Received messages carry their key as
  // `clientKey`, and nothing here maps one name to the other.
  sendMessage: (code: string, message: { kind: 'text'; content: string; clientId: string }) =>
    live.post<{ message?: LiveMessage }>(`${room(code)}/messages`, message),
  // Needs the service's id, which is optional in `LiveMessage`, so a message without one can't be
  // hidden yet.
  hideMessage: (code: string, messageId: number) =>
    live.post(`${room(code)}/messages/${messageId}/hide`, {}),
  clearMessages: (code: string) => live.post(`${room(code)}/messages/clear`, {}),
  report: (code: string, report: LiveReport) => live.post(`${room(code)}/report`, report),
  reaction: (code: string, emoji: string) => live.post(`${room(code)}/reaction`, { emoji }),

  player: (code: string) => live.get<LivePlayer>(`${room(code)}/player`),
  // One command can affect more than the addressed slot: `also` holds further snapshots. Each
  // names its own slot and has to pass the version check as well.
  playerCmd: (code: string, slot: PlayerSlot, command: PlayerCommand) =>
    live.post<{ snapshot?: PlayerSnapshot; also?: PlayerSnapshot[] }>(
      `${room(code)}/player/${slot}`,
      command,
    ),
  mediaConsent: () => live.get<{ agreed?: boolean }>('/media/consent'),
  mediaAgree: () => live.post('/media/consent', {}),
  mediaList: () => live.get<{ items?: MediaItem[] }>('/media'),
  // `progress` is a count out of a total, so `done` 3 of `total` 12 is 25%. Guard against a total
  // of 0 before dividing.
  mediaGet: (id: number) =>
    live.get<{ media?: MediaItem; progress?: { done: number; total: number } }>(`/media/${id}`),
  mediaAddUrl: (link: { kind: MediaKind; url: string }) =>
    live.post<{ media: MediaItem }>('/media/url', link),
  /** A response with status 200 can still contain an error: `ok` is false and `errKey` is set. */
  mediaUploadStart: (file: { kind: MediaKind; filename: string; size: number }) =>
    live.post<{
      ok?: boolean
      /**
       * This and `putUrl` are optional because a refused upload has neither. Check `ok` and
       * `errKey` before using them.
       */
      mediaId?: number
      putUrl?: string
      headers?: Record<string, string>
      errKey?: string
    }>('/media/upload', file),
  // Follows `mediaUploadStart` and takes the `mediaId` from its answer. The returned item can
  // still be "processing", so look at its status before playing it.
  mediaUploadDone: (id: number) => live.post<{ media: MediaItem }>(`/media/${id}/complete`, {}),
  mediaPatch: (id: number, change: { durationMs: number }) => live.patch(`/media/${id}`, change),
  mediaDelete: (id: number) => live.delete(`/media/${id}`),

  // The share gets voice credentials of its own, separate from those that `join` returned; keep
  // both sets apart.
  screenStart: (code: string, request: { withAudio: boolean; platform: string }) =>
    live.post<{ config?: ScreenConfig; rtc: RtcAccess; screen: ScreenShareState }>(
      `${room(code)}/screen/start`,
      request,
    ),
  screenBeat: (code: string) => live.post<{ active?: boolean }>(`${room(code)}/screen/beat`, {}),
  // Returns a token and its expiry but no channel or uid, so those from `screenStart` must be kept
  // for as long as the share runs.
  screenToken: (code: string) =>
    live.post<{ rtc?: { token: string; expireAt?: number } }>(`${room(code)}/screen/token`, {}),
  screenStop: (code: string) => live.post(`${room(code)}/screen/stop`, {}),
  screenWatch: (code: string, request: { on: boolean; shareId?: number }) =>
    live.post<{ active?: boolean; snapper?: boolean }>(`${room(code)}/screen/watch`, request),

  // `scheduledAt` is in seconds while `Date.now()` gives milliseconds: 1700000000000 has to be
  // sent as 1700000000.
  createSchedule: (fields: NewLiveSchedule) =>
    live.post<{ schedule?: LiveSchedule }>('/schedules', fields),
  upcomingSchedules: () => live.get<{ schedules?: LiveSchedule[] }>('/schedules/upcoming'),
  mySchedules: () => live.get<{ schedules?: LiveSchedule[] }>('/schedules/mine'),
  remindSchedule: (id: number, on: boolean) => live.post(`/schedules/${id}/remind`, { on }),
  // Returns at most a room code, without credentials, so entering the room still takes a `join`
  // with that code.
  startSchedule: (id: number) => live.post<{ code?: string }>(`/schedules/${id}/start`, {}),
  cancelSchedule: (id: number) => live.delete(`/schedules/${id}`),

  /** Pays the share to the given wallet, unless that was added less than a day ago. */
  claimRedpacket: (id: number, walletId?: number) =>
    live.post<{ ok?: boolean; amount?: number | string; reason?: string; address?: string }>(
      `/redpackets/${id}/claim`,
      { walletId },
    ),
  // Amounts may be numbers or text. Convert them before adding, since '1' + '2' gives '12'.
  redpacketDetail: (id: number) =>
    live.get<{
      redpacket?: { blessing?: string; symbol: string; totalCount: number }
      claims?: (LiveMember & { amount: number | string })[]
    }>(`/redpackets/${id}`),
}
