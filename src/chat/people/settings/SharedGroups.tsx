/*
 * Lists the groups shared with a person behind a row that shows their number. A press on the row
 * folds the list out or in, and a press on a group opens its room. The groups come from the
 * parent; this component holds nothing but the open state.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { GroupSummary } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { Row } from '../../../ui/rows'
import { Text } from '../../../ui/Text'
import { color, inRow, S } from '../../../ui/theme'
import { ChatAvatar } from '../../room/ChatAvatar'
import { membersText } from '../../room/membersText'

/** The groups in which both are; nothing when there is none. */
export function SharedGroups({ groups }: { groups: GroupSummary[] }) {
  const t = useT()
  const { navigate } = useNavigation()
  // Starts folded, so at first just the count is visible.
  const [isOpen, setIsOpen] = useState(false)

  // This return has to stay below the hooks: React needs the same hooks in the same order on each
  // render, also when the number of groups changes between zero and more.
  if (groups.length === 0) return null
  return (
    <>
      <Row title={t('共同群聊')} value={String(groups.length)} onPress={() => setIsOpen(!isOpen)} />
      {isOpen &&
        groups.map(({ convId, title, avatarUrl, memberCount }) => (
          <Pressable
            key={convId}
            role="button"
            onPress={() => navigate('ChatRoom', { convId, title, type: 'group' })}
            style={styles.group}
          >
            <ChatAvatar url={avatarUrl} size={36} />
            <View style={{ flex: 1 }}>
              <Text numberOfLines={1} style={styles.title}>
                {title || t('群聊')}
              </Text>
              <Text style={S.small}>{membersText(t, memberCount)}</Text>
            </View>
          </Pressable>
        ))}
    </>
  )
}

const styles = StyleSheet.create({
  group: { ...inRow, gap: 12, paddingVertical: 8 },
  title: { fontSize: 15, color: color.text },
})
