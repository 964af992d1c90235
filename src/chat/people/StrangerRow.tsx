/*
 * Draws a person with a button for a friend request at the end of the row. The progress lives in
 * `asking`, which the caller passes in, so several rows can share its busy and asked ids. The
 * user's own row gets a plain text instead of the button.
 */
import { useSession } from '../../account/session'
import type { UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { PillButton } from '../../ui/PillButton'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import { PersonRow } from './PersonRow'
import type { useAskFriend } from './useAskFriend'

type Props = {
  person: UserBrief
  asking: ReturnType<typeof useAskFriend>
  onPress?: () => void
}

/** Somebody who could become a friend. */
export function StrangerRow({ person, asking, onPress }: Props) {
  const t = useT()
  const myId = useSession(({ user }) => user?.id)
  const { userId } = person
  // Also disables the button, so this row can't ask the same person again.
  const isAsked = asking.askedIds.has(userId)
  return (
    <PersonRow person={person} onPress={onPress}>
      {userId === myId ? (
        <Text style={{ fontSize: 13, color: color.muted }}>{t('自己')}</Text>
      ) : (
        <PillButton
          quiet={isAsked}
          label={t(isAsked ? '已申请' : '加好友')}
          busy={asking.busyIds.has(userId)}
          disabled={isAsked}
          onPress={() => void asking.ask(userId)}
        />
      )}
    </PersonRow>
  )
}
