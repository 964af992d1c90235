import type { LiveMember } from '../../api/live'
import { fmtT, useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { seatName } from '../ui/names'
import { useLive } from '../useLive'
import { useAttempt } from './useAttempt'
import { useMyId } from './useMe'

/** Whoever is removed stays out, so that one tap is not enough. */
export function useAskKick() {
  const t = useT()
  const myId = useMyId()
  const attempt = useAttempt()
  return (member: LiveMember) =>
    Alert.alert(
      fmtT(t('把 {name} 移出房间?'), { name: seatName(member, myId, t) }),
      t('移出后对方不能再进入,除非房主在黑名单里解除。'),
      [
        { text: t('取消'), style: 'cancel' },
        {
          text: t('踢出'),
          style: 'destructive',
          onPress: () => void attempt(useLive.getState().kick(member.userId)),
        },
      ],
    )
}
