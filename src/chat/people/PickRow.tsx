import { Pressable, StyleSheet, View } from 'react-native'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { type Palette, useTheme, useThemedStyles } from '../../ui/theme'
import { ChatAvatar } from '../room/ChatAvatar'

type Props = {
  name: string
  url?: string | null
  /** Missing for a group. */
  person?: { userId?: number; avatarUrl?: string | null }
  about?: string
  isChosen: boolean
  disabled?: boolean
  onPress: () => void
}

/** A person or a group in a list of whom to choose. */
export function PickRow({ name, url, person, about, isChosen, disabled, onPress }: Props) {
  const styles = useThemedStyles(makeStyles)
  const { color } = useTheme()
  return (
    <Pressable
      role="checkbox"
      aria-label={name}
      aria-checked={isChosen}
      disabled={disabled}
      onPress={onPress}
      style={[styles.row, disabled && styles.dimmed]}
    >
      <View style={[styles.circle, isChosen && styles.chosen]}>
        {isChosen && <Icon name="check" size={13} strokeWidth={3} color={color.onPrimary} />}
      </View>
      <ChatAvatar size={40} url={url} person={person} />
      <View style={{ flex: 1 }}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        {!!about && (
          <Text numberOfLines={1} style={styles.about}>
            {about}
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
    about: { color: color.muted, fontSize: 12.5 },
  })
