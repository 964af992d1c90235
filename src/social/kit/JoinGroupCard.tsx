/*
 * Turns a group summary into a row whose pill reads 进入 for members and 加入 for others. The row
 * takes the tap and the pill has no handler, so `onPress` must deal with both cases. An empty
 * title falls back to 群聊, and an empty intro is filtered out before joining, so that no stray
 * separator is left behind the member count.
 */
import type { GroupSummary } from '../../api/im'
import { ChatAvatar } from '../../chat/room/ChatAvatar'
import { membersText } from '../../chat/room/membersText'
import { useT } from '../../i18n/i18n'
import { ItemRow } from '../../ui/ItemRow'
import { PillFace } from '../../ui/PillButton'
import { color } from '../../ui/theme'
import { Tag } from './marks'

type Props = { group: GroupSummary; isOfficial: boolean; onPress: () => void }

/** A group that the user can open or join with a tap. */
export function JoinGroupCard({ group, isOfficial, onPress }: Props) {
  const t = useT()
  const { title, avatarUrl, memberCount, intro, joined } = group
  return (
    <ItemRow
      role="button"
      face={<ChatAvatar url={avatarUrl} size={48} />}
      title={title || t('群聊')}
      marks={isOfficial && <Tag text={t('官方')} color={color.blueInk} />}
      about={[membersText(t, memberCount), intro].filter(Boolean).join(' · ')}
      onPress={onPress}
      style={{ gap: 12, padding: 12, borderRadius: 14, backgroundColor: color.surface }}
    >
      <PillFace quiet={joined} label={t(joined ? '进入' : '加入')} />
    </ItemRow>
  )
}
