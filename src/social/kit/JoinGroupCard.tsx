import { Pressable, StyleSheet, View } from 'react-native'
import type { GroupSummary } from '../../api/im'
import { ChatAvatar } from '../../chat/room/ChatAvatar'
import { membersText } from '../../chat/room/membersText'
import { useT } from '../../i18n/i18n'
import { PillFace } from '../../ui/PillButton'
import { Text } from '../../ui/Text'
import { type Palette, useTheme, useThemedStyles } from '../../ui/theme'
import { Tag } from './Tag'

type Props = { group: GroupSummary; isOfficial: boolean; onPress: () => void }

/** A group that one can enter or join with a tap. */
export function JoinGroupCard({ group, isOfficial, onPress }: Props) {
  const t = useT()
  const { color } = useTheme()
  const styles = useThemedStyles(makeStyles)
  const { title, avatarUrl, memberCount, intro, joined } = group
  return (
    <Pressable role="button" onPress={onPress} style={styles.card}>
      <ChatAvatar url={avatarUrl} size={48} />
      <View style={{ flex: 1 }}>
        <View style={styles.nameLine}>
          <Text numberOfLines={1} style={styles.name}>
            {title || t('群聊')}
          </Text>
          {isOfficial && <Tag text={t('官方')} color={color.blueInk} />}
        </View>
        <Text numberOfLines={1} style={styles.about}>
          {[membersText(t, memberCount), intro].filter(Boolean).join(' · ')}
        </Text>
      </View>
      <PillFace quiet={joined} label={t(joined ? '进入' : '加入')} />
    </Pressable>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    card: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      padding: 12,
      borderRadius: 14,
      backgroundColor: color.surface,
    },
    nameLine: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    name: { flexShrink: 1, fontSize: 15, fontWeight: '700', color: color.text },
    about: { marginTop: 3, fontSize: 12, color: color.muted },
  })
