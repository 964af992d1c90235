import { Image } from 'expo-image'
import { useState } from 'react'
import { type ColorValue, StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'

const COLORS = [
  '#F97316',
  '#10B981',
  '#3B82F6',
  '#8B5CF6',
  '#EC4899',
  '#14B8A6',
  '#F59E0B',
  '#6366F1',
]

type Props = {
  userId: number
  size?: number
  /** Draws the ring, in the colour `ring`. */
  speaking?: boolean
  ring?: ColorValue
  /** Address of a picture. Rooms pass their cover and the host's id. */
  uri?: string | null
}

/** A person's picture, else the colour and the last digits by which everybody here knows them. */
export function LiveAvatar({ userId, size = 56, speaking = false, ring, uri }: Props) {
  const [brokenUri, setBrokenUri] = useState<string>()
  const circle = { width: size, height: size, borderRadius: size / 2 }
  return (
    <View
      style={[styles.face, circle, { backgroundColor: COLORS[Math.abs(userId) % COLORS.length] }]}
    >
      {uri && uri !== brokenUri ? (
        <Image
          source={{ uri }}
          recyclingKey={uri}
          cachePolicy="memory-disk"
          onError={() => setBrokenUri(uri)}
          style={StyleSheet.absoluteFill}
        />
      ) : (
        <Text allowFontScaling={false} style={[styles.digits, { fontSize: size * 0.32 }]}>
          {String(userId).slice(-2)}
        </Text>
      )}
      {speaking && (
        <View style={[styles.ring, StyleSheet.absoluteFill, circle, { borderColor: ring }]} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  face: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  digits: { fontFamily: theme.ff.display, color: '#fff' },
  ring: { borderWidth: 3 },
})
