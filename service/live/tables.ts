import type { LiveJoinMode, LiveRole, MicMode, MicState } from '../../src/api/live'
import type { Database } from '../db'

export type RoomRow = {
  id: number
  code: string
  title: string
  intro: string | null
  announcement: string | null
  coverUrl: string | null
  hostUserId: number
  status: 'live' | 'ended'
  micMode: MicMode
  joinMode: LiveJoinMode
  /** The hash of the password. */
  joinPass: string | null
  /** Unix seconds, like all times here unless they say otherwise. */
  endsAt: number | null
  /** JSON arrays. */
  tickers: string | null
  dapps: string | null
  groupId: number | null
  startedAt: number
  endedAt: number | null
  /** The number of raised hands so far. */
  hands: number
  /** Counts the changes of the seats, so that the app can ignore outdated responses. */
  seatsVersion: number
}

/** A user who has joined the room at least once. */
export type MemberRow = {
  roomId: number
  userId: number
  role: LiveRole
  micState: MicState
  /** 1 if the user has ever opened the microphone in this room. */
  spoke: 0 | 1
  canPresent: 0 | 1
  /** Milliseconds; null without a raised hand. */
  handAt: number | null
  chatMuted: 0 | 1
  banned: 0 | 1
  /** 1 while the user is in the room. */
  present: 0 | 1
  /** Milliseconds. */
  seatedAt: number | null
}

export type LineRow = {
  id: number
  roomId: number
  userId: number
  kind: 'text' | 'system' | 'redpacket' | 'image'
  content: string
  hidden: 0 | 1
  createdAt: number
}

export function createTables(db: Database) {
  db.exec(`
    create table if not exists live_rooms (
      id integer primary key autoincrement, code text not null unique, title text not null,
      intro text, announcement text, coverUrl text, hostUserId integer not null,
      status text not null default 'live', micMode text not null, joinMode text not null,
      joinPass text, endsAt integer, tickers text, dapps text, groupId integer,
      startedAt integer not null, endedAt integer, hands integer not null default 0,
      seatsVersion integer not null default 0);
    create index if not exists live_rooms_of_host on live_rooms (hostUserId, status);
    create index if not exists live_rooms_by_status on live_rooms (status);
    create index if not exists live_rooms_of_group on live_rooms (groupId, status);
    create table if not exists live_members (
      roomId integer not null references live_rooms on delete cascade, userId integer not null,
      role text not null default 'listener', micState text not null default 'off',
      spoke integer not null default 0,
      canPresent integer not null default 0, handAt integer,
      chatMuted integer not null default 0, banned integer not null default 0,
      present integer not null default 1, seatedAt integer, primary key (roomId, userId));
    create index if not exists live_members_by_user on live_members (userId);
    create table if not exists live_lines (
      id integer primary key autoincrement,
      roomId integer not null references live_rooms on delete cascade, userId integer not null,
      kind text not null, content text not null, hidden integer not null default 0,
      createdAt integer not null);
    create index if not exists live_lines_of_room on live_lines (roomId, id);
    create table if not exists live_reports (
      id integer primary key autoincrement, roomId integer not null, reporterId integer not null,
      reason text not null, targetUserId integer, messageId integer, mediaId integer,
      mediaPage integer, evidence blob, createdAt integer not null);
    create table if not exists live_voice_keys (secret text not null);
  `)
}
