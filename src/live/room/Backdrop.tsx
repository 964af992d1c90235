/*
 * Paints a full-window background in layers, from back to front: a blue gradient, the blurred
 * cover, a dark tint, and a dark fade at the top and bottom edges. The cover and its tint appear
 * only with a `uri`, so the gradient shows alone without one and also while the image loads.
 */
import { Image } from 'expo-image'
import { LinearGradient } from 'expo-linear-gradient'
import { StyleSheet, useWindowDimensions, View } from 'react-native'

const DARK = 'rgba(6,12,28,0.72)'

/** The room's cover, darkened for white text. The keyboard does not move it. */
export function Backdrop({ uri }: { uri?: string | null }) {
  // The height comes from the window and not from the parent, which may shrink when the keyboard
  // opens. In a window 800 points high, each 32% edge covers 256 and leaves 288 between them.
  const { height } = useWindowDimensions()
  return (
    <View style={[styles.ground, { height }]}>
      <LinearGradient
        colors={['#12357A', '#0B1F4D', '#0A1230']}
        start={{ x: 0, y: 0 }}
        end={{ x: 1, y: 1 }}
        style={StyleSheet.absoluteFill}
      />
      {!!uri && (
        <Image
          alt=""
          source={{ uri }}
          blurRadius={6}
          contentFit="cover"
          cachePolicy="memory-disk"
          transition={200}
          style={StyleSheet.absoluteFill}
        />
      )}
      {!!uri && (
        <View style={[StyleSheet.absoluteFill, { backgroundColor: 'rgba(6,12,28,0.35)' }]} />
      )}
      <LinearGradient colors={[DARK, 'transparent']} style={[styles.edge, { top: 0 }]} />
      <LinearGradient colors={['transparent', DARK]} style={[styles.edge, { bottom: 0 }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  ground: { position: 'absolute', top: 0, start: 0, end: 0, pointerEvents: 'none' },
  edge: { position: 'absolute', start: 0, end: 0, height: '32%' },
})
