import { z } from 'zod'
import type { Service } from '../context'
import { ServiceError, tooManyRequests } from '../errors'
import { id, maybe } from '../fields'
import { takes } from '../requests'
import { block } from '../social/people'
import { OFFICIAL } from '../social/profileStore'
import type { Notices } from '../wallet/notices'
import type { Core } from './core'
import { IM } from './messages'
import type { Permissions } from './permissions'

/** Friends, friend requests and blocked users. */
export function friends(service: Service, core: Core, permissions: Permissions, notices: Notices) {
  const { app, db, people } = service

  const hasRequested = (userId: number, peerId: number) =>
    Boolean(db.row`select 1 from friend_requests where userId = ${userId} and peerId = ${peerId}`)

  const requesters = (userId: number) =>
    db.values<number>`select userId from friend_requests where peerId = ${userId}`.filter(
      (id) => !people.hasBlock(userId, id),
    )

  const linkTo = (userId: number) => `profile:${people.person(userId).handle}`

  function deleteRequest(userId: number, requesterId: number) {
    db.run`delete from friend_requests
      where userId in (${userId}, ${requesterId}) and peerId in (${userId}, ${requesterId})`
    notices.settle(userId, 'im_friend_request', linkTo(requesterId))
  }

  /** Makes two users friends and notifies the one who sent the request. */
  function befriend(userId: number, requesterId: number) {
    deleteRequest(userId, requesterId)
    db.run`insert or ignore into friends values (${userId}, ${requesterId}), (${requesterId}, ${userId})`
    core.announce(service.chat.directChat(userId, requesterId), '你们已成为好友,开始聊天吧')
    core.push([userId, requesterId], { type: 'friend_accepted', userId })
    notices.add(requesterId, {
      from: userId,
      box: 'social',
      category: 'contacts',
      kind: 'im_friend_accepted',
      title: '{name} 已同意你的好友申请',
      values: { name: core.nameOf(userId) },
      linkUrl: linkTo(userId),
    })
  }

  app.get(`${IM}/friends`, (request) => {
    const userId = core.userOf(request)
    const ids = db.values<number>`select friendId from friends
      where userId = ${userId} order by rowid`
    return { friends: ids.filter((id) => !people.hasBlock(userId, id)).map(people.person) }
  })

  app.get(`${IM}/friends/status`, takes({ query: { userId: id } }), (request) => {
    const userId = core.userOf(request)
    const otherId = request.query.userId
    if (permissions.friends(userId, otherId)) return { status: 'friend' }
    if (hasRequested(userId, otherId)) return { status: 'pending_out' }
    return { status: hasRequested(otherId, userId) ? 'pending_in' : 'none' }
  })

  app.post(
    `${IM}/friends/request`,
    takes({ body: { peerUserId: id, sourceConvId: maybe(id) } }),
    (request) => {
      const userId = core.userOf(request)
      const { peerUserId: peerId, sourceConvId: groupId } = request.body
      if (peerId === userId) throw new ServiceError(400, '不能添加自己为好友', 'SELF')
      if (!db.row`select 1 from users where id = ${peerId}`) {
        throw new ServiceError(404, '该用户无法添加为好友', 'NO_USER')
      }
      if (people.hasBlock(userId, peerId)) throw new ServiceError(403, '无法添加该用户', 'BLOCKED')
      if (permissions.friends(userId, peerId)) return { already: true }
      if (hasRequested(peerId, userId) || peerId === people.idOf(OFFICIAL)) {
        befriend(userId, peerId)
        return { friended: true }
      }
      if (hasRequested(userId, peerId)) return {}
      if (!permissions.canContact(userId, peerId)) throw tooManyRequests()
      const isShared = groupId && [userId, peerId].every((id) => core.member(groupId, id))
      const group = isShared && core.conversation(groupId)
      if (
        group &&
        core.role(group.id, userId) === 'member' &&
        JSON.parse(group.settings).forbidAdd
      ) {
        throw new ServiceError(403, '本群已禁止添加好友', 'FORBID_ADD')
      }
      db.run`insert into friend_requests values (${userId}, ${peerId}, ${group ? group.id : null})`
      core.push([peerId], { type: 'friend_request', userId })
      notices.add(peerId, {
        from: userId,
        box: 'social',
        category: 'contacts',
        kind: 'im_friend_request',
        title: '{name} 申请加你为好友',
        values: { name: core.nameOf(userId) },
        linkUrl: linkTo(userId),
      })
      return {}
    },
  )

  app.get(`${IM}/friends/requests`, (request) => {
    const userId = core.userOf(request)
    const note = (requesterId: number) => {
      const group = db.row<{ title: string }>`select title from friend_requests
        join conversations on conversations.id = groupId
        where userId = ${requesterId} and peerId = ${userId}`
      return group && core.translateFor(userId, '来自群聊「{group}」', { group: group.title })
    }
    return { requests: requesters(userId).map((id) => ({ ...people.person(id), note: note(id) })) }
  })

  app.get(`${IM}/friends/requests/count`, (request) => ({
    count: requesters(core.userOf(request)).length,
  }))

  app.post(
    `${IM}/friends/requests/:id`,
    takes({ params: { id }, body: { action: z.enum(['accept', 'reject']) } }),
    (request) => {
      const userId = core.userOf(request)
      const requesterId = request.params.id
      // If one user has blocked the other since the request, it no longer exists.
      if (!hasRequested(requesterId, userId) || people.hasBlock(userId, requesterId)) {
        throw new ServiceError(404, '该申请已处理', 'NO_REQUEST')
      }
      if (request.body.action === 'accept') befriend(userId, requesterId)
      else deleteRequest(userId, requesterId)
    },
  )

  app.get(`${IM}/blocks`, (request) => {
    const blocked = db.values<number>`select blocked_id from blocks
      where user_id = ${core.userOf(request)} order by created_at desc`
    return { blocked, users: blocked.map(people.person) }
  })

  app.post(`${IM}/block`, takes({ body: { userId: id } }), (request) => {
    const userId = core.userOf(request)
    const otherId = request.body.userId
    if (!people.person(otherId).handle) throw new ServiceError(404, '用户不存在', 'NO_USER')
    block(service, userId, otherId)
  })

  app.post(`${IM}/unblock`, takes({ body: { userId: id } }), (request) => {
    db.run`delete from blocks where user_id = ${core.userOf(request)}
      and blocked_id = ${request.body.userId}`
  })
}
