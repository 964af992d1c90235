/*
 * Shows the linked group, if there is one, and opens a sheet to pick another. The selected id
 * belongs to the parent, while this component holds just the open state of the sheet. A pick goes
 * through `choose`, which reports the id and closes the sheet; the close button next to the group
 * reports null.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ChatAvatar } from '../../chat/room/ChatAvatar'
import { useT } from '../../i18n/i18n'
import { EmptyState } from '../../ui/EmptyState'
import { IconButton } from '../../ui/IconButton'
import { Sheet } from '../../ui/Sheet'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow, S } from '../../ui/theme'
import { fieldText } from '../settings/ModeChoice'
import { GroupRow } from '../shelf/GroupRow'
import { useMyGroups } from '../shelf/useMyGroups'

type Props = { groupId: number | null; onChange: (groupId: number | null) => void }

/** Selects one of the user's own groups, in which the room is announced. */
export function GroupField({ groupId, onChange }: Props) {
  const t = useT()
  const { managed } = useMyGroups()
  const [isOpen, setOpen] = useState(false)
  // Looks the group up again on each render, so title and avatar follow the list. It is undefined
  // when `groupId` is null or not among the managed groups, and the field then shows its
  // placeholder.
  const linked = managed.find(({ convId }) => convId === groupId)
  const choose = (convId: number) => {
    onChange(convId)
    setOpen(false)
  }

  // With no managed groups the field can still be pressed, and the sheet then explains which
  // groups qualify. The mark for the selected group compares objects with `===`, which works
  // because `linked` comes from the same `managed` array.
  return (
    <View>
      <Text style={S.label}>{t('关联群聊(选填)')}</Text>
      <View style={styles.field}>
        <Touch onPress={() => setOpen(true)} style={styles.choice}>
          {linked && <ChatAvatar url={linked.avatarUrl} size={26} />}
          <OneLine style={[styles.text, !linked && { color: color.muted }]}>
            {linked ? linked.title : t(managed.length ? '选择一个你管理的群' : '你还没有管理的群')}
          </OneLine>
        </Touch>
        {linked && <IconButton icon="close" label={t('取消挂')} onPress={() => onChange(null)} />}
      </View>
      {linked && (
        <Text style={fieldText.hint}>
          {t('开播后群里会收到直播卡片,并在群顶部置顶显示,下播自动消失。')}
        </Text>
      )}

      <Sheet visible={isOpen} onClose={() => setOpen(false)} title={t('关联群聊')} scroll>
        {managed.length === 0 && <EmptyState text={t('只能关联你是群主或管理员的群')} />}
        {managed.map((group) => (
          <GroupRow
            key={group.convId}
            group={group}
            onPress={() => choose(group.convId)}
            after={group === linked && <Text style={{ color: color.blueInk }}>{t('已选')}</Text>}
          />
        ))}
      </Sheet>
    </View>
  )
}

const styles = StyleSheet.create({
  field: {
    ...inRow,
    minHeight: 48,
    gap: 10,
    paddingHorizontal: 14,
    borderRadius: 10,
    borderWidth: 1,
    borderColor: color.border,
    backgroundColor: color.surface2,
  },
  choice: { ...inRow, flex: 1, minHeight: 46, gap: 10 },
  text: { flex: 1, fontSize: 15, color: color.text },
})
