/*
 * Sends friend requests and exposes who is being asked and who has been.
 */
import { useState } from 'react'
import { Im } from '../../api/im'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { humanError } from '../../ui/humanError'
import { toast } from '../../ui/toast'
import { useBusyPeople } from './useBusyPeople'

/** Asks people to become friends, and remembers who was asked from this screen. */
export function useAskFriend() {
  const t = useT()
  const { busyIds, run } = useBusyPeople()
  const [askedIds, setAskedIds] = useState<ReadonlySet<number>>(new Set())

  const ask = (userId: number) =>
    run(userId, async () => {
      try {
        const { friended, already } = await Im.friendRequest({ peerUserId: userId })
        // A new set based on the latest state: React sees the change, and two requests that end
        // close together both keep their id. People who were friends already are added too.
        setAskedIds((now) => new Set(now).add(userId))
        // `friended` is tested first, so it wins when both flags are set.
        toast(t(friended ? '已成为好友' : already ? '你们已是好友' : '好友请求已发送'))
      } catch (error) {
        Alert.alert(t('添加失败'), humanError(error))
      }
    })

  return { busyIds, askedIds, ask }
}
