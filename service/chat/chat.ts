import { HOUR } from '../../src/platform/durations'
import type { Chat, Service } from '../context'
import { runPeriodically } from '../runPeriodically'
import { OFFICIAL } from '../social/profileStore'
import type { Notices } from '../wallet/notices'
import { assistant } from './assistant'
import { messageBody } from './bodies'
import { conversations, directChats } from './conversations'
import { core as chatCore, type NewMessage } from './core'
import { friends } from './friends'
import { groupRoutes } from './groupRoutes'
import { groups as chatGroups } from './groups'
import { messages } from './messages'
import { permissions as chatRights } from './permissions'
import { sockets } from './sockets'
import { type Conversation, createTables } from './tables'

const OFFICIAL_GROUP = 'ZELVIAN'

/** Chats of two and of groups, friends, and the socket that tells of everything new. */
export function chat(service: Service, news: Notices): Chat {
  const { app, db, accounts, people } = service
  createTables(db)
  const core = chatCore(service, sockets(service))
  const rights = chatRights(service, core)
  const helper = assistant(service, core)
  const groups = chatGroups(service, core, rights, helper, news)
  messages(service, core, rights, helper)
  conversations(service, core, rights, groups)
  groupRoutes(service, core, groups, news)
  friends(service, core, rights, news)

  accounts.onDelete((userId) => {
    const joined = db.values<number>`select convId from members
      join conversations on id = convId where userId = ${userId} and type = 'group'`
    for (const convId of joined) groups.leave(convId, userId)
    core.erase('senderId = ?', userId)
    core.erase('aboutId = ?', userId)
  })

  openOfficialGroup()

  /** What is to vanish does so also where nobody looks any more. */
  async function dropOld() {
    const fleeting = db.rows<Conversation>`select * from conversations where retentionSec > 0`
    fleeting.forEach(core.applyRetention)
  }
  app.addHook('onReady', dropOld)
  runPeriodically(service, HOUR, dropOld, 'Old messages wait for the next round')

  /** Nobody finds an empty world: there is always a group to join. */
  function openOfficialGroup() {
    if (db.row`select 1 from conversations where code = ${OFFICIAL_GROUP}`) return
    const ownerId = people.idOf(OFFICIAL) as number
    const { id: convId } = db.insert<Conversation>('conversations', {
      type: 'group',
      title: 'Zelvian',
      code: OFFICIAL_GROUP,
      ownerId,
      discoverable: 1,
      official: 1,
      settings: JSON.stringify({ aiEnabled: true, aiQa: true, aiModerate: true }),
      lastAt: new Date().toISOString(),
    })
    db.run`insert into members (convId, userId, role) values (${convId}, ${ownerId}, 'owner')`
    core.write({
      convId,
      senderId: ownerId,
      type: 'text',
      body: '欢迎来到 Zelvian 官方群!有问题随时问,查币价请发送「@AI BTC」。',
      values: {},
    })
  }

  return {
    push: core.push,
    post(message) {
      const { type, body, senderId } = message
      const full = type === 'live' ? messageBody(service, type, body ?? '', senderId) : body
      return core.write({ ...message, body: full } as NewMessage)
    },
    members: core.members,
    role: core.role,
    group: groups.card,
    checkMayWrite: rights.checkMayWrite,
    join: groups.join,
    needsApproval: groups.needsApproval,
    notifyProfileChange(userId) {
      if (!service.isWithinLimit('newProfiles', userId)) return
      const chats = db.rows<{ convId: number; userId: number }>`select other.convId, other.userId
        from members as own
        join conversations on conversations.id = own.convId and type = 'single'
        join members as other on other.convId = own.convId and other.userId <> own.userId
        where own.userId = ${userId} and other.listed`
      for (const { convId, userId: otherId } of chats)
        core.push([otherId], { type: 'group', convId })
    },
    ...directChats(service),
  }
}
