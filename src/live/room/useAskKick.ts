/*
 * Puts a confirmation in front of removing a member. The returned function resolves once the
 * dialog is answered and the request has started, not when the request is done; a failure is shown
 * by `attempt`.
 */
import type { LiveMember } from '../../api/live'
import { fmtT, useT } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'
import { seatName } from '../ui/names'
import { useLive } from '../useLive'
import { useAttempt } from './useAttempt'
import { useMyId } from './useMe'

/** Asks before a member is removed, because they cannot return. */
export function useAskKick() {
  const t = useT()
  const myId = useMyId()
  const attempt = useAttempt()
  return async (member: LiveMember) => {
    const title = fmtT(t('把 {name} 移出房间?'), { name: seatName(member, myId, t) })
    const consequences = t('移出后对方不能再进入,除非房主在黑名单里解除。')
    const isConfirmed = await askToConfirm(title, consequences, t('踢出'), {
      style: 'destructive',
    })
    // The store is read after the answer, so the current `kick` is used.
    if (isConfirmed) void attempt(useLive.getState().kick(member.userId))
  }
}
