/*
 * Draws one checkbox row for a person or group, with tick, avatar, name and an optional second
 * line. It holds no state: `isChosen` comes from the caller, and a tap only calls `onPress`. A
 * disabled row is dimmed and takes no presses, but still shows its tick.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { Tick } from '../../ui/Tick'
import { color, inRow, S } from '../../ui/theme'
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
  // The whole row is the checkbox. `!!about` turns an empty text into false, which would otherwise
  // reach the `View` as bare text.
  return (
    <Pressable
      role="checkbox"
      aria-label={name}
      aria-checked={isChosen}
      disabled={disabled}
      onPress={onPress}
      style={[styles.row, disabled && styles.dimmed]}
    >
      <Tick round on={isChosen} />
      <ChatAvatar size={40} url={url} person={person} />
      <View style={{ flex: 1 }}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        {!!about && (
          <Text numberOfLines={1} style={S.small}>
            {about}
          </Text>
        )}
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 12, paddingVertical: 8 },
  dimmed: { opacity: 0.5 },
  name: { color: color.text, fontSize: 15, fontWeight: '600' },
})
