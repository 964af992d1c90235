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
import { permissions as chatPermissions } from './permissions'
import { sockets } from './sockets'
import { type Conversation, createTables } from './tables'

const OFFICIAL_GROUP = 'ZELVIAN'

/** Direct and group chats, friends, and the socket for their events. */
export function chat(service: Service, notices: Notices): Chat {
  const { app, db, accounts, people } = service
  createTables(db)
  const core = chatCore(service, sockets(service))
  const permissions = chatPermissions(service, core)
  const chatAssistant = assistant(service, core)
  const groups = chatGroups(service, core, permissions, chatAssistant, notices)
  messages(service, core, permissions, chatAssistant)
  conversations(service, core, permissions, groups)
  groupRoutes(service, core, groups, notices)
  friends(service, core, permissions, notices)

  accounts.onDelete((userId) => {
    const joined = db.values<number>`select convId from members
      join conversations on id = convId where userId = ${userId} and type = 'group'`
    for (const convId of joined) groups.leave(convId, userId)
    core.erase('senderId = ?', userId)
    core.erase('aboutId = ?', userId)
  })

  openOfficialGroup()

  /** Deletes expired messages, also in chats that nobody opens. */
  async function deleteExpired() {
    const conversationsWithLimit = db.rows<Conversation>`select * from conversations where retentionSec > 0`
    conversationsWithLimit.forEach(core.applyRetention)
  }
  app.addHook('onReady', deleteExpired)
  runPeriodically(service, HOUR, deleteExpired, 'Could not delete old messages')

  /** Creates the official group, so that new users have one to join. */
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
      const checkedBody = type === 'live' ? messageBody(service, type, body ?? '', senderId) : body
      return core.write({ ...message, body: checkedBody } as NewMessage)
    },
    members: core.members,
    role: core.role,
    group: groups.card,
    checkMayWrite: permissions.checkMayWrite,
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
