import { Pressable, StyleSheet, View } from 'react-native'
import { fmtTime } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { type Palette, useTheme, useThemedStyles } from '../../ui/theme'
import { ChatAvatar } from '../room/ChatAvatar'
import { previewText } from '../room/previewText'
import type { Conversation } from '../store/records'
import { CountBadge } from './CountBadge'

type Props = { conversation: Conversation; onPress: () => void }

export function ConversationRow({ conversation, onPress }: Props) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const { color } = useTheme()
  const { type, title, avatarUrl, peer, muted, unread, lastMsgPreview, lastMsgAt } = conversation
  const isGroup = type === 'group'

  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <ChatAvatar size={48} url={avatarUrl} person={isGroup ? undefined : (peer ?? {})} />
      <View style={styles.words}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={styles.name}>
            {title || t(isGroup ? '群聊' : '聊天')}
          </Text>
          {muted && (
            <View role="img" aria-label={t('消息免打扰')}>
              <Icon name="bell-off" size={14} color={color.faint} />
            </View>
          )}
          <Text style={styles.time}>{fmtTime(lastMsgAt)}</Text>
        </View>
        <View style={styles.line}>
          <Text numberOfLines={1} style={styles.preview}>
            {previewText(lastMsgPreview, t)}
          </Text>
          {muted && unread > 0 ? <View style={styles.dot} /> : <CountBadge count={unread} />}
        </View>
      </View>
    </Pressable>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingHorizontal: 16,
      paddingVertical: 11,
    },
    pressed: { backgroundColor: color.surface2 },
    words: { flex: 1, gap: 4 },
    line: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 18 },
    name: { flexShrink: 1, fontSize: 15.5, fontWeight: '600', color: color.text },
    time: { marginStart: 'auto', fontSize: 11.5, color: color.faint },
    preview: { flex: 1, fontSize: 13.5, color: color.muted },
    dot: { width: 9, height: 9, borderRadius: 5, backgroundColor: color.faint },
  })
