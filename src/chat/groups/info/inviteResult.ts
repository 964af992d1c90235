import type { InviteOutcome } from '../../../api/im'

/**
 * Shown for invited people who still have to accept: strangers, former members, and everybody if
 * the group requires a token.
 */
export const INVITED = '已邀请 {n} 人,对方可通过聊天中的群名片加入'

const LINES = [
  ['added', '已有 {n} 位好友加入群聊'],
  ['pending', '{n} 位好友已提交入群申请,等待管理员审核'],
  ['invited', INVITED],
  ['notEligible', '{n} 位好友未达到本群持币门槛,暂时无法加入'],
  ['skipped', '{n} 位好友已在群里或暂时无法邀请'],
] as const

/** Returns the result of an invitation as source texts with numbers. */
export function inviteResult(outcome: InviteOutcome) {
  return {
    title: outcome.added || outcome.pending || outcome.invited ? '邀请已发出' : '没有邀请成功',
    lines: LINES.flatMap(([key, text]) => {
      const n = outcome[key] ?? 0
      return n > 0 ? [{ text, n }] : []
    }),
  }
}
