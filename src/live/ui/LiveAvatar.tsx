import { type ColorValue, StyleSheet, View } from 'react-native'
import { PersonAvatar } from '../../ui/PersonAvatar'

type Props = {
  userId: number
  size?: number
  /** Shows the ring, in the color `ring`. */
  speaking?: boolean
  ring?: ColorValue
  /** The URL of a picture. Rooms pass their cover and the host's id. */
  uri?: string | null
}

/** The avatar of a member, with a ring while they speak. */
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
