import { useState } from 'react'
import { type GroupMember, Im } from '../../api/im'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { personName } from '../people/people'
import { isMuted, MUTE_DURATIONS } from '../store/groupRecords'
import { ChoiceCard } from './ChoiceCard'

type Props = {
  convId: number
  member: GroupMember
  /** True for the owner, who can appoint admins. */
  asOwner: boolean
  /** Also offers to mute the member. */
  withMute?: boolean
  onClose: () => void
  /** Called after a change. */
  onDone: () => void
}

type Action = Parameters<typeof Im.memberAction>[2]

/** The menu of the owner and admins for a member. */
export function MemberMenu({ convId, member, asOwner, withMute, onClose, onDone }: Props) {
  const t = useT()
  const [isMuting, setIsMuting] = useState(false)

  async function run(action: Action, minutes?: number) {
    onClose()
    await Im.memberAction(convId, member.userId, action, minutes).catch(
      (error) => void showMessage('操作失败', humanError(error)),
    )
    onDone() // reloads even after an error, because only the response may be lost
  }
  const choice = (label: string, action: Action, isRed = false) => ({
    label: t(label),
    isRed,
    onPress: () => void run(action),
  })

  if (isMuting) {
    return (
      <ChoiceCard
        title={t('禁言时长')}
        message={t('禁言期间该成员无法在群内发言')}
        choices={MUTE_DURATIONS.map(({ minutes, label }) => ({
          label: t(label),
          onPress: () => void run('mute', minutes),
        }))}
        onClose={onClose}
      />
    )
  }

  const rank =
    member.role === 'admin' ? choice('取消管理员', 'demote') : choice('设为管理员', 'promote')
  const voice = isMuted(member)
    ? choice('解除禁言', 'unmute')
    : { label: t('禁言'), onPress: () => setIsMuting(true) }
  return (
    <ChoiceCard
      title={personName(member) || t('成员')}
      choices={[
        ...(asOwner ? [rank] : []),
        ...(withMute ? [voice] : []),
        choice('移出群聊', 'remove', true),
      ]}
      onClose={onClose}
    />
  )
}
