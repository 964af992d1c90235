import { Pressable, StyleSheet, View } from 'react-native'
import type { UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { type Palette, useTheme, useThemedStyles } from '../../ui/theme'
import { ChatAvatar } from '../room/ChatAvatar'
import { personName } from './personName'

type Props = {
  person: UserBrief
  isChosen: boolean
  onToggle: (userId: number) => void
  /** Why this one cannot be chosen. */
  reason?: string
}

/** A person in a list of whom to choose. */
export function PersonCheck({ person, isChosen, onToggle, reason }: Props) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const { color } = useTheme()
  const { userId, handle, displayName, avatarUrl } = person
  const name = personName(person) || t('用户')

  return (
    <Pressable
      role="checkbox"
      aria-label={name}
      aria-checked={isChosen}
      disabled={!!reason}
      onPress={() => onToggle(userId)}
      style={[styles.row, !!reason && styles.dimmed]}
    >
      <View style={[styles.circle, isChosen && styles.chosen]}>
        {isChosen && <Icon name="check" size={13} strokeWidth={3} color={color.onPrimary} />}
      </View>
      <ChatAvatar size={40} name={name} url={avatarUrl} />
      <View style={{ flex: 1 }}>
        <Text numberOfLines={1} style={styles.name}>
          {reason ? `${name} · ${reason}` : name}
        </Text>
        {!!displayName && !!handle && (
          <Text numberOfLines={1} style={styles.handle}>
            @{handle}
          </Text>
        )}
      </View>
    </Pressable>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 8 },
    dimmed: { opacity: 0.5 },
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
    name: { color: color.text, fontSize: 15, fontWeight: '600' },
    handle: { color: color.muted, fontSize: 12.5 },
  })
