import { DAY } from '../../src/platform/durations'
import type { Person } from '../context'
import type { Database } from '../db'
import { newHandle } from './profileFields'

/** Handle of the official account. */
export const OFFICIAL = 'zelvian'

/** Half a year. */
const HANDLE_RESERVATION_MS = 182 * DAY
/** Reserved handles of each user. Keeps the oldest ones, so that nobody can reserve many by trying them. */
const MAX_RESERVED_HANDLES = 3

export type Profile = {
  user_id: number
  handle: string
  display_name: string | null
  avatar_url: string | null
  bio: string | null
  privacy: string
  show_address: 0 | 1
  verified: 0 | 1
  official: 0 | 1
}

/** Optional profile fields. */
export type Face = Omit<Profile, 'bio' | 'privacy' | 'show_address'>

export const personOf = (row: Face): Person => ({
  userId: row.user_id,
  handle: row.handle,
  displayName: row.display_name,
  avatarUrl: row.avatar_url,
  verified: Boolean(row.verified),
  official: Boolean(row.official),
})

/** Stores profiles, follows and blocks. */
export function profileStore(db: Database) {
  // No foreign key to users, because tracked traders have profiles without an account.
  db.exec(`
    create table if not exists profiles (
      user_id integer primary key, handle text not null unique, display_name text, avatar_url text,
      bio text, privacy text not null default '{}', show_address integer not null default 0,
      verified integer not null default 0, official integer not null default 0);
    create table if not exists follows (
      user_id integer not null, followed_id integer not null, created_at text not null,
      primary key (user_id, followed_id));
    create index if not exists followers on follows (followed_id);
    create table if not exists blocks (
      user_id integer not null, blocked_id integer not null, created_at text not null,
      primary key (user_id, blocked_id));
    -- Printed codes and old links must not lead to somebody else.
    create table if not exists former_handles (
      handle text primary key, user_id integer not null, left_at integer not null);
    create trigger if not exists forget_person after delete on users begin
      insert or replace into former_handles
        select handle, 0, unixepoch() * 1000 from profiles where user_id = old.id;
      update former_handles set user_id = 0 where user_id = old.id;
      delete from profiles where user_id = old.id;
      delete from follows where old.id in (user_id, followed_id);
      delete from blocks where old.id in (user_id, blocked_id);
    end;
  `)
  // Not a valid e-mail address, so nobody can sign in with it.
  db.run`insert or ignore into users (email, created_at)
    values (${OFFICIAL}, ${new Date().toISOString()})`
  db.run`insert or ignore into profiles (user_id, handle, display_name, verified, official)
    select id, email, 'Zelvian', 1, 1 from users where email = ${OFFICIAL}`

  function profile(userId: number): Profile | null {
    const row = db.row<Profile>`select * from profiles where user_id = ${userId}`
    if (row) return row
    if (!db.row`select 1 from users where id = ${userId}`) return null
    for (let maxNumber = 100; ; maxNumber *= 2) {
      const handle = newHandle(maxNumber)
      if (!isFree(handle, userId)) continue
      db.run`insert into profiles (user_id, handle) values (${userId}, ${handle})`
      return profile(userId)
    }
  }

  const idOf = (handle: string) => {
    const [userId = null] = db.values<number>`select user_id from profiles
      where handle = ${handle.trim().replace(/^@/, '').toLowerCase()}`
    return userId
  }

  /** Returns whether a handle is free and wasn't used recently. Its previous owner can always take it back. */
  const isFree = (handle: string, userId: number) =>
    !db.row`select 1 from profiles where handle = ${handle} and user_id <> ${userId}
      union all select 1 from former_handles where handle = ${handle} and user_id <> ${userId}
        and left_at > ${Date.now() - HANDLE_RESERVATION_MS}`

  const leaveHandle = (handle: string, userId: number) =>
    db.run`insert or replace into former_handles select ${handle}, ${userId}, ${Date.now()}
      where ${MAX_RESERVED_HANDLES} > (
        select count(*) from former_handles where user_id = ${userId} and handle <> ${handle}
        and left_at > ${Date.now() - HANDLE_RESERVATION_MS})`

  /** ID of the last user with a profile. */
  let completeTo = 0
  /** Creates missing profiles, so that the search finds all users. */
  function completeProfiles() {
    for (const id of db.values<number>`select id from users where id > ${completeTo} order by id`) {
      profile(id)
      completeTo = id
    }
  }

  return { profile, idOf, isFree, leaveHandle, completeProfiles }
}
