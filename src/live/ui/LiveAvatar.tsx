import { type ColorValue, StyleSheet, View } from 'react-native'
import { PersonAvatar } from '../../ui/PersonAvatar'

type Props = {
  userId: number
  size?: number
  /** Draws the ring, in the colour `ring`. */
  speaking?: boolean
  ring?: ColorValue
  /** Address of a picture. Rooms pass their cover and the host's id. */
  uri?: string | null
}

/** Somebody in a live room; the ring tells who speaks. */
export function LiveAvatar({ userId, size = 56, speaking = false, ring, uri }: Props) {
  return (
    <View>
      <PersonAvatar person={{ userId, avatarUrl: uri }} size={size} />
      {speaking && (
        <View
          style={[
            StyleSheet.absoluteFill,
            { borderWidth: 3, borderRadius: size / 2, borderColor: ring },
          ]}
        />
      )}
    </View>
  )
}
