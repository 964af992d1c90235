/*
 * Registers the routes through which users read and change profiles, follow, block and search, and
 * returns the object that gives other code access to the same data. Handles from requests are
 * turned into rows by `named`, which answers 404 for unknown ones, and rows become answers through
 * `described` or `personOf`. The rules for following live in `self.follow`, so the route and other
 * callers share them. Extra parts of a profile answer come from callbacks registered through
 * `onProfile`; the list is read on each request, so they may be added after this setup.
 */
import type { FastifyRequest } from 'fastify'
import { z } from 'zod'
import type { People, ProfileAddition, Service, SocialPrivacy } from '../context'
import { ServiceError } from '../errors'
import { maybe, pageSize, text, whole } from '../fields'
import { checkName, impersonatesOfficial } from '../impersonation'
import { takes } from '../requests'
import { dataUrlBytes } from '../uploads/dataUrl'
import { fileKind } from '../uploads/fileKind'
import type { Notices } from '../wallet/notices'
import { checkHandle, profileChanges } from './profileFields'
import { type Profile, personOf, profileStore } from './profileStore'
import { FIRST_PRIVACY } from './visibility'

export const SOCIAL = '/api/social/v1/social'

/** Returns the ID of the signed-in user, or null for guests. */
export const readerOf = ({ accounts }: Service, request: FastifyRequest): number | null =>
  request.headers.authorization ? accounts.session(request).userId : null

/** Profiles, handles, follows and blocks. */
export function people(service: Service, news: Notices): People {
  const { app, db, accounts } = service
  const { profile, idOf, isFree, leaveHandle, completeProfiles } = profileStore(db)
  const additions: ProfileAddition[] = []
  // Pairs such as `3:8` whose follow was already announced. The set lives in memory, so following,
  // unfollowing and following again sends one notice until the process restarts.
  const announced = new Set<string>()

  const self: People = {
    person(userId) {
      const row = profile(userId)
      if (row) return personOf(row)
      const emptyProfile = { displayName: null, avatarUrl: null, verified: false, official: false }
      return { userId, handle: '', ...emptyProfile }
    },
    idOf,
    follows: (userId, otherId) =>
      Boolean(db.row`select 1 from follows where user_id = ${userId} and followed_id = ${otherId}`),
    follow(userId, otherId) {
      if (userId === otherId) throw new ServiceError(400, '不能关注自己', 'SELF')
      if (self.hasBlock(userId, otherId)) throw new ServiceError(403, '无法关注该用户', 'BLOCKED')
      // A repeated follow ends here without an error, before a second row or notice is made.
      if (self.follows(userId, otherId)) return
      db.run`insert into follows values (${userId}, ${otherId}, ${new Date().toISOString()})`
      const pair = `${userId}:${otherId}`
      // Profiles inserted by `saveExternalProfile` belong to IDs without a row in `users`. They
      // can be followed, but get no notice.
      const hasInbox = db.row`select 1 from users where id = ${otherId}`
      if (!hasInbox || announced.has(pair)) return
      announced.add(pair)
      const { handle, displayName } = self.person(userId)
      news.add(otherId, {
        box: 'social',
        category: 'social',
        kind: 'social_follow',
        from: userId,
        title: '{name} 关注了你',
        values: { name: displayName ?? `@${handle}` },
        linkUrl: `profile:${handle}`,
      })
    },
    // Counts a block in either direction, so it doesn't matter who blocked whom.
    hasBlock: (userId, otherId) =>
      Boolean(
        db.row`select 1 from blocks where (user_id = ${userId} and blocked_id = ${otherId})
          or (blocked_id = ${userId} and user_id = ${otherId})`,
      ),
    saveExternalProfile({ userId, handle, displayName, avatarUrl, verified, official }) {
      // Leaves the profile of anyone in `users` untouched. For others, a repeated call refreshes
      // only the name and picture; handle, `verified` and `official` stay as first inserted.
      if (db.row`select 1 from users where id = ${userId}`) return
      db.run`insert into profiles (user_id, handle, display_name, avatar_url, verified, official)
        values (${userId}, ${handle}, ${displayName}, ${avatarUrl}, ${Number(verified)},
        ${Number(official)})
        on conflict (user_id) do update
        set display_name = excluded.display_name, avatar_url = excluded.avatar_url`
    },
    onProfile: (addition) => void additions.push(addition),
  }

  function described(row: Profile, readerId: number | null) {
    const { user_id: id } = row
    // Stored choices override the defaults key by key, so a setting missing from the stored JSON
    // still gets its value from `FIRST_PRIVACY`.
    const privacy: SocialPrivacy = { ...FIRST_PRIVACY, ...JSON.parse(row.privacy) }
    return {
      ...personOf(row),
      bio: row.bio,
      followerCount: db.value<number>`select count(*) from follows where followed_id = ${id}`,
      followingCount: db.value<number>`select count(*) from follows where user_id = ${id}`,
      following: readerId !== null && self.follows(readerId, id),
      privacy,
      showAddress: Boolean(row.show_address),
    }
  }

  async function answer(row: Profile, readerId: number | null) {
    const shown = described(row, readerId)
    // The additions run concurrently and are merged in order of registration, so a later one wins
    // when two return the same key. If one rejects, the whole answer fails.
    const added = await Promise.all(additions.map((addition) => addition(shown, readerId)))
    return Object.assign({ profile: shown }, ...added)
  }

  function named(handle: string): Profile {
    const id = idOf(handle)
    const row = id === null ? null : profile(id)
    if (!row) throw new ServiceError(404, '用户不存在', 'NO_USER')
    return row
  }

  app.get(`${SOCIAL}/profile`, (request) => {
    const { userId } = accounts.session(request)
    return answer(profile(userId) as Profile, userId)
  })

  app.get(`${SOCIAL}/profile/:handle`, takes({ params: { handle: text() } }), (request) =>
    answer(named(request.params.handle), readerOf(service, request)),
  )

  app.put(`${SOCIAL}/profile`, takes({ body: profileChanges }), (request) => {
    const { userId } = accounts.session(request)
    const current = profile(userId) as Profile
    const changes = request.body
    const { handle = current.handle, avatarUrl = current.avatar_url } = changes
    // Checks only a changed picture, so a stored one can't block an edit of the bio.
    if (avatarUrl !== current.avatar_url && !service.uploads.isSmallPicture(avatarUrl)) {
      throw new ServiceError(400, '图片太大,请换一张小一些的', 'BAD_AVATAR')
    }
    if (changes.handle !== undefined) checkHandle(handle)
    const isNew = handle !== current.handle
    if (isNew && (impersonatesOfficial(handle) || !isFree(handle, userId))) {
      throw new ServiceError(409, '该用户名已被占用,请换一个', 40901)
    }
    // A field left out keeps its stored value, while null counts as a change: `displayName: null`
    // clears the name.
    const {
      displayName = current.display_name,
      bio = current.bio,
      showAddress = Boolean(current.show_address),
    } = changes
    if (displayName !== current.display_name) checkName(displayName)
    // Merged by key: sending only `dm` keeps the stored `pnl`.
    const privacy = { ...JSON.parse(current.privacy), ...changes.privacy }
    // Comes after the checks above, so a refused request doesn't give up the old handle.
    if (isNew) leaveHandle(current.handle, userId)
    db.run`update profiles set handle = ${handle}, display_name = ${displayName},
      avatar_url = ${avatarUrl}, bio = ${bio}, privacy = ${JSON.stringify(privacy)},
      show_address = ${Number(showAddress)} where user_id = ${userId}`
    if (displayName !== current.display_name || avatarUrl !== current.avatar_url) {
      service.chat.notifyProfileChange(userId)
    }
    return { profile: described(profile(userId) as Profile, userId) }
  })

  app.post(`${SOCIAL}/avatar`, takes({ body: { data: z.string() } }), (request) => {
    const { userId } = accounts.session(request)
    const picture = dataUrlBytes(request.body.data)
    if (!fileKind(picture)?.startsWith('image/')) {
      throw new ServiceError(400, '文件无法读取,请换一个', 'BAD_FILE')
    }
    // Only stores the picture. The profile changes once a URL is sent with the PUT request above.
    return { url: service.uploads.save(picture, { ownerId: userId }) }
  })

  const relations = takes({
    params: { handle: text(), rel: z.enum(['followers', 'following']) },
    query: { limit: pageSize(50, 100), offset: maybe(whole()) },
  })
  app.get(`${SOCIAL}/profile/:handle/:rel(followers|following)`, relations, (request) => {
    const { handle, rel } = request.params
    const { limit, offset = 0 } = request.query
    // The column names go into the SQL text itself, so they must come from this fixed pair and not
    // from the request. For `following`, rows are matched on `user_id` and `followed_id` is
    // listed; for `followers`, it is the reverse.
    const [condition, listed] =
      rel === 'following' ? ['user_id', 'followed_id'] : ['followed_id', 'user_id']
    const rows = db
      .prepare(
        `select profiles.* from follows join profiles on profiles.user_id = follows.${listed}
         where follows.${condition} = ? order by follows.created_at desc limit ? offset ?`,
      )
      .all(named(handle).user_id, limit, offset) as Profile[]
    return { list: rows.map((row) => ({ ...personOf(row), bio: row.bio })) }
  })

  app.get(`${SOCIAL}/search/users`, takes({ query: { q: maybe(text()) } }), (request) => {
    const readerId = readerOf(service, request)
    const words = request.query.q?.replace(/^@/, '').toLowerCase()
    if (!words) return { users: [] }
    completeProfiles()
    // Sorts an exact handle first, then official profiles, then handles that start with the words.
    // Reads 50 although at most 20 are returned, because blocked users are removed afterwards:
    // with 50 matches, 30 can drop out without shortening the list.
    const rows = db.rows<Profile>`select * from profiles
      where instr(handle, ${words}) or instr(lower(display_name), ${words})
      order by handle = ${words} desc, official desc, instr(handle, ${words}) = 1 desc, handle
      limit 50`
    return {
      users: rows
        .filter((row) => readerId === null || !self.hasBlock(readerId, row.user_id))
        .slice(0, 20)
        .map(personOf),
    }
  })

  const byHandle = takes({ body: { handle: text() } })
  app.post(`${SOCIAL}/follow`, byHandle, (request) => {
    const { userId } = accounts.session(request)
    self.follow(userId, named(request.body.handle).user_id)
  })

  app.post(`${SOCIAL}/unfollow`, byHandle, (request) => {
    const { userId } = accounts.session(request)
    // Unfollowing somebody who isn't followed deletes no row and still succeeds.
    db.run`delete from follows where user_id = ${userId}
      and followed_id = ${named(request.body.handle).user_id}`
  })

  app.post(`${SOCIAL}/block`, byHandle, (request) => {
    const { userId } = accounts.session(request)
    block(service, userId, named(request.body.handle).user_id)
  })

  return self
}

/** Ends all relations between two users and prevents new ones until the block is removed. */
export function block({ db }: Service, userId: number, otherId: number) {
  if (userId === otherId) throw new ServiceError(400, '不能拉黑自己', 'SELF')
  db.run`insert or ignore into blocks values (${userId}, ${otherId}, ${new Date().toISOString()})`
  // Follows end in both directions, matching `hasBlock`, which refuses new ones from either user.
  db.run`delete from follows where (user_id = ${userId} and followed_id = ${otherId})
    or (followed_id = ${userId} and user_id = ${otherId})`
  // Deletes earlier notifications from the blocked user.
  db.run`delete from notices where user_id = ${userId} and from_id = ${otherId}`
}
