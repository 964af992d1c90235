/*
 * Lists the groups that can be linked to the room and reports the tapped one. The same row links
 * and unlinks, depending on `currentId`. Saving and closing are left to `onPick`.
 */
import type { Conversation } from '../../chat/store/records'
import { useT } from '../../i18n/i18n'
import { EmptyState } from '../../ui/EmptyState'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import { fieldText } from '../settings/ModeChoice'
import { GroupRow } from './GroupRow'

type Props = {
  visible: boolean
  /** Groups that the user owns or administers. */
  groups: readonly Conversation[]
  /**
   * Null or undefined matches no group, so each row then offers to link.
   */
  currentId?: number | null
  onClose: () => void
  /** Null removes the link. */
  onPick: (convId: number | null) => void
}

/** Links one of the host's groups to the room. */
export function GroupLinkSheet({ visible, groups, currentId, onClose, onPick }: Props) {
  const t = useT()
  return (
    <Sheet visible={visible} onClose={onClose} title={t('挂社群')} scroll>
      <Text style={fieldText.hint}>
        {t(
          '观众可一键加入社群,也能转发给朋友。挂上后社群里会收到本场直播卡片,并在群顶部置顶显示。',
        )}
      </Text>
      {groups.length === 0 && <EmptyState text={t('你还没有管理的群,先去社群里建一个吧')} />}
      {groups.map((group) => {
        // With `currentId` 7, a tap on group 7 picks null, and a tap on group 9 picks 9. The room
        // holds a single group id, so this replaces the link without removing it first.
        const isLinked = group.convId === currentId
        return (
          <GroupRow
            key={group.convId}
            group={group}
            onPress={() => onPick(isLinked ? null : group.convId)}
            after={
              <Text style={{ color: isLinked ? color.redInk : color.blueInk }}>
                {t(isLinked ? '取消挂' : '挂上')}
              </Text>
            }
          />
        )
      })}
    </Sheet>
  )
}
