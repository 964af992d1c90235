import { ApiError } from '../../../api/ApiError'
import { Im, type JoinMode } from '../../../api/im'
import type { UserBrief } from '../../../api/social'
import { fmtT, useT } from '../../../i18n/i18n'
import { Alert } from '../../../platform/alert'
import { humanError } from '../../../ui/humanError'
import { useBusy } from '../../../ui/useBusy'
import { ContactPickSheet } from '../ContactPickSheet'
import { inviteResult } from './inviteResult'

type Props = {
  convId: number
  visible: boolean
  joinMode?: JoinMode
  memberIds: readonly number[]
  onClose: () => void
  onInvited: () => void
}

/** Invites friends into the group. */
export function InviteSheet({ convId, visible, joinMode, memberIds, onClose, onInvited }: Props) {
  const t = useT()
  const { busy, run } = useBusy()

  const invite = (friends: UserBrief[]) =>
    run(async () => {
      try {
        const ids = friends.map(({ userId }) => userId)
        const { title, lines } = inviteResult(await Im.inviteMembers(convId, ids))
        onClose()
        Alert.alert(t(title), lines.map(({ text, n }) => fmtT(t(text), { n })).join('\n'))
        onInvited()
      } catch (error) {
        const isPaid = joinMode === 'paid' && error instanceof ApiError && error.status === 403
        const reason = isPaid ? t('付费群暂不支持邀请好友,可以把群号发给好友') : humanError(error)
        Alert.alert(t('邀请失败'), reason)
      }
    })

  return (
    <ContactPickSheet
      visible={visible}
      onClose={onClose}
      onPicked={invite}
      title="邀请好友入群"
      actionLabel="邀请"
      busy={busy}
      excludeUserIds={memberIds}
    />
  )
}
