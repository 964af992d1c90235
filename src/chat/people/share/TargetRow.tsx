/*
 * Draws one conversation as a row with a check circle, an avatar and a name. The row keeps no
 * selection itself: the parent passes `isChosen` and changes it in `onPress`. The checkbox role
 * and `aria-checked` tell screen readers what the filled circle shows.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { Text } from '../../../ui/Text'
import { type Palette, useTheme, useThemedStyles } from '../../../ui/theme'
import { ChatAvatar } from '../../room/ChatAvatar'
import type { Conversation } from '../../store/records'
import { chatName } from './chatName'

type Props = { conversation: Conversation; isChosen: boolean; onPress: () => void }

export function TargetRow({ conversation, isChosen, onPress }: Props) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  // The styles already contain the palette, but the check icon takes its color as a prop.
  const { color } = useTheme()
  const { type, avatarUrl, peer } = conversation
  const isGroup = type === 'group'
  // `chatName` may return a source text such as '群聊' for a group without a title, hence the
  // translation. In a direct chat the remark wins: with remark "Bo" and display name "Robert", the
  // row says "Bo".
  const name = t(chatName(conversation))

  return (
    <Pressable
      role="checkbox"
      aria-label={name}
      aria-checked={isChosen}
      onPress={onPress}
      style={styles.row}
    >
      <View style={[styles.circle, isChosen && styles.chosen]}>
        {isChosen && <Icon name="check" size={13} strokeWidth={3} color={color.onPrimary} />}
      </View>
      <ChatAvatar name={name} url={avatarUrl || peer?.avatarUrl} group={isGroup} square={isGroup} />
      <View style={{ flex: 1 }}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        {isGroup && <Text style={styles.kind}>{t('群聊')}</Text>}
      </View>
    </Pressable>
  )
}

/**
 * A function of the palette, so that the colors follow the theme. `chosen` recolors the border
 * along with the fill and leaves its width alone, so the row does not shift when it is checked.
 */
const makeStyles = (color: Palette) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingHorizontal: 16,
      paddingVertical: 8,
    },
    circle: {
      width: 22,
      height: 22,
      borderRadius: 11,
      borderWidth: 1.5,
      borderColor: color.faint,
      alignItems: 'center',
      justifyContent: 'center',
    },
    chosen: { backgroundColor: color.primary, borderColor: color.primary },
    name: { fontSize: 15.5, fontWeight: '600', color: color.text },
    kind: { fontSize: 12.5, color: color.muted },
  })
