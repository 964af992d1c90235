/*
 * Lets the user pick friends and invites them into a group. The picked people become ids for one
 * request, whose outcome is turned into lines of text and shown as a toast or a message. If the
 * request fails, neither `onClose` nor `onInvited` is called.
 */
import { Im, type JoinMode } from '../../../api/im'
import type { UserBrief } from '../../../api/social'
import { fmtT, useT } from '../../../i18n/i18n'
import { showMessage } from '../../../ui/dialogs'
import { EmptyState } from '../../../ui/EmptyState'
import { toast } from '../../../ui/toast'
import { useBusy } from '../../../ui/useBusy'
import { ContactPickSheet } from '../ContactPickSheet'
import { copyInviteLink } from './inviteLink'
import { inviteResult } from './inviteResult'

type Props = {
  convId: number
  visible: boolean
  joinMode?: JoinMode
  /** The group's code, for the invite link. */
  code?: string
  /**
   * People already in the group, whom the picker leaves out.
   */
  memberIds: readonly number[]
  onClose: () => void
  onInvited: () => void
}

/** Invites friends into the group. */
export function InviteSheet({ convId, visible, joinMode, code, memberIds, ...on }: Props) {
  const { onClose, onInvited } = on
  const t = useT()
  const { busy, run } = useBusy()

  const invite = (friends: UserBrief[]) =>
    run(async () => {
      const ids = friends.map(({ userId }) => userId)
      const outcome = await Im.inviteMembers(convId, ids).catch((error) => {
        // In a paid group a 403 gets its own text, which suggests sending the group number
        // instead. Other errors are passed on unchanged.
        const isPaid = joinMode === 'paid' && error.status === 403
        throw isPaid ? new Error('付费群暂不支持邀请好友,可以把群号发给好友') : error
      })
      const { title, lines } = inviteResult(outcome)
      // Closes before the result is shown, so the message doesn't have to compete with the sheet.
      onClose()
      // Translates first and fills in `n` afterwards, since the translation is looked up by the
      // text with its placeholder.
      const text = lines.map(({ text, n }) => fmtT(t(text), { n })).join('\n')
      // Only a plain success with a single line is brief enough for a toast. Two lines, or another
      // title, open a message that can be read at leisure.
      const hasOneLine = title === '邀请已发出' && lines.length === 1
      if (hasOneLine) toast(text, 4000)
      else void showMessage(t(title), text)
      onInvited()
    }, '邀请失败')

  return (
    <ContactPickSheet
      visible={visible}
      onClose={onClose}
      onPicked={invite}
      title="邀请好友入群"
      actionLabel="邀请"
      busy={busy}
      excludeUserIds={memberIds}
      noFriends={
        code ? (
          <EmptyState
            text={t('还没有好友')}
            action={t('复制邀请链接')}
            onPress={() => copyInviteLink(code)}
          />
        ) : undefined
      }
    />
  )
}
