/*
 * Shows a picture inside a fixed, clipped frame and moves it with the transform from the zoom
 * hook. The frame receives the gestures and the picture ignores touches, so touch positions are
 * measured against something that doesn't move.
 */
import { Image } from 'expo-image'
import { useLayoutEffect } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { useZoom } from './useZoom'

type Props = {
  uri: string
  /** For screen readers. */
  alt: string
}

/** A picture that can be zoomed. */
export function ZoomImage({ uri, alt }: Props) {
  const { reset, handlers, transform } = useZoom()
  // A layout effect runs before the screen is painted, so a new picture doesn't appear for a
  // moment with the zoom of the previous one.
  useLayoutEffect(() => reset(false), [uri, reset])
  return (
    <View {...handlers} style={styles.place}>
      <Animated.View style={[StyleSheet.absoluteFill, styles.picture, { transform }]}>
        <Image
          source={{ uri }}
          alt={alt}
          contentFit="contain"
          transition={120}
          cachePolicy="memory-disk"
          style={StyleSheet.absoluteFill}
        />
      </Animated.View>
    </View>
  )
}

const styles = StyleSheet.create({
  place: { ...StyleSheet.absoluteFill, overflow: 'hidden' },
  picture: { pointerEvents: 'none' },
})
