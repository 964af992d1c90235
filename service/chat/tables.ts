import type { GroupRole, GroupSettings, JoinMode, MessageType } from '../../src/api/im'
import type { Database } from '../db'

export type Conversation = {
  id: number
  type: 'single' | 'group'
  /** The user IDs of a direct chat, the lower one first. Null for groups. */
  pair: string | null
  title: string | null
  intro: string | null
  avatarUrl: string | null
  code: string | null
  ownerId: number | null
  joinMode: Exclude<JoinMode, 'paid'>
  /** JSON of `GroupToken`. */
  token: string | null
  /** Whether recommendations and search include the group. Others are only found by their code. */
  discoverable: 0 | 1
  official: 0 | 1
  /** JSON of `OtherSettings`. */
  settings: string
  retentionSec: number
  /**
   * In a direct chat, messages after this one are deleted when read. Null if disappearing messages are
   * off.
   */
  burnAfter: number | null
  lastSeq: number
  lastAt: string
}

export type OtherSettings = Partial<
  Omit<GroupSettings, 'title' | 'intro' | 'avatarUrl' | 'joinMode' | 'token'>
>

export type Member = {
  convId: number
  userId: number
  role: GroupRole
  card: string | null
  remark: string | null
  pinned: 0 | 1
  muted: 0 | 1
  readSeq: number
  clearedSeq: number
  /** The other user of a direct chat sees it after the first message. */
  listed: 0 | 1
}

export type Message = {
  id: number
  convId: number
  seq: number
  senderId: number
  type: MessageType
  body: string | null
  /** The values for the placeholders of a system text, as JSON. */
  filled: string | null
  clientMsgId: string
  replySeq: number | null
  /** User IDs as JSON. */
  mentions: string | null
  moderated: 0 | 1
  /** Whether an admin or the assistant recalled the message. */
  removed: 0 | 1
  /** The user in a system message or a card. The message is deleted with their account. */
  aboutId: number | null
  createdAt: string
}

export function createTables(db: Database) {
  db.exec(`
    create table if not exists conversations (
      id integer primary key autoincrement, type text not null, pair text unique, title text,
      intro text, avatarUrl text, code text unique, ownerId integer,
      joinMode text not null default 'public', token text, discoverable integer not null default 0,
      official integer not null default 0, settings text not null default '{}',
      retentionSec integer not null default 0, burnAfter integer,
      lastSeq integer not null default 0, lastAt text not null);
    create table if not exists members (
      convId integer not null references conversations on delete cascade,
      userId integer not null references users on delete cascade,
      role text not null default 'member', card text, remark text,
      pinned integer not null default 0, muted integer not null default 0,
      readSeq integer not null default 0, clearedSeq integer not null default 0,
      listed integer not null default 1,
      primary key (convId, userId));
    create index if not exists memberships on members (userId);
    create table if not exists messages (
      id integer primary key autoincrement,
      convId integer not null references conversations on delete cascade, seq integer not null,
      senderId integer not null, type text not null, body text, filled text,
      clientMsgId text not null, replySeq integer, mentions text,
      moderated integer not null default 0, removed integer not null default 0, aboutId integer,
      createdAt text not null, unique (convId, seq));
    create unique index if not exists written_once on messages (convId, clientMsgId)
      where clientMsgId <> '';
    create index if not exists writers on messages (convId, senderId);
    create index if not exists written_by on messages (senderId);
    create index if not exists written_about on messages (aboutId) where aboutId is not null;
    -- The messages that contain an uploaded file.
    create table if not exists message_files (
      address text not null, messageId integer not null references messages on delete cascade,
      primary key (address, messageId)) without rowid;
    create index if not exists files_of_message on message_files (messageId);
    -- Deleted messages whose sender may not have got the response yet.
    create table if not exists burnt (
      convId integer not null references conversations on delete cascade,
      clientMsgId text not null, at integer not null, primary key (convId, clientMsgId))
      without rowid;
    create index if not exists burnt_at on burnt (at);
    -- Mutes, which also apply after leaving and rejoining.
    create table if not exists silences (
      convId integer not null references conversations on delete cascade,
      userId integer not null references users on delete cascade, until integer not null,
      primary key (convId, userId));
    -- Former members. Removed ones need approval to return, others can't be added without their consent.
    create table if not exists departures (
      convId integer not null references conversations on delete cascade,
      userId integer not null references users on delete cascade,
      byChoice integer not null, primary key (convId, userId));
    create table if not exists join_requests (
      convId integer not null references conversations on delete cascade,
      userId integer not null references users on delete cascade, note text not null,
      inviterId integer references users on delete set null, primary key (convId, userId));
    create table if not exists friends (
      userId integer not null references users on delete cascade,
      friendId integer not null references users on delete cascade, primary key (userId, friendId));
    create table if not exists friend_requests (
      userId integer not null references users on delete cascade,
      peerId integer not null references users on delete cascade,
      groupId integer references conversations on delete set null, primary key (userId, peerId));
    create index if not exists friend_requests_to on friend_requests (peerId);
    create table if not exists chat_reports (
      reporterId integer not null references users on delete cascade, convId integer not null,
      targetUserId integer, messageId integer, reason text not null, body text,
      createdAt text not null, unique (reporterId, messageId));
  `)
  if (db.value<number>`pragma user_version` === 0) addMissingAboutIds(db)
}

/**
 * Earlier versions stored only a name in system messages. Adds the user's ID, so that deleting the account
 * also deletes the message. Deletes messages whose name matches no account.
 */
function addMissingAboutIds(db: Database) {
  const isIncomplete = `senderId = 0 and type = 'system' and aboutId is null
    and filled like '%"name":%'`
  db.exec(`
    update messages set aboutId = (
      select user_id from profiles
      left join members on userId = user_id and members.convId = messages.convId
      where json_extract(messages.filled, '$.name') in (display_name, '@' || handle)
      order by userId is null)
    where ${isIncomplete};
    delete from messages where ${isIncomplete};
    pragma user_version = 1;
  `)
}
