/*
 * Plays one emoji animation by itself from mount to end. The starting values are made once, an
 * effect starts a pop followed by a flight, and `onDone` then tells the owner that the component
 * can be removed.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { Animated, StyleSheet } from 'react-native'
import { nativeDriver } from '../../platform/animationDriver'
import { Text } from '../../ui/Text'
import { aside, flyUp, newFlight } from './emojiFlight'

type Props = {
  emoji: string
  /** From the middle. */
  x: number
  /** From the top. */
  y: number
  onDone: () => void
}

/** An emoji springs up under the finger, rises and fades. */
export function TapBurst({ emoji, x, y, onDone }: Props) {
  // The initialiser runs once per mount, so a render in mid-flight keeps the same animated values
  // and the same random shift and tilt.
  const [{ scale, flight, shift, tilt }] = useState(() => ({
    scale: new Animated.Value(0.3),
    flight: newFlight(),
    shift: aside(15),
    tilt: `${Math.round(aside(15))}deg`,
  }))

  const play = useEffectEvent(() => {
    const useNativeDriver = nativeDriver
    // The pop has to settle before the flight starts. Shrinking and rising then share 900 ms, so
    // they end together.
    const animation = Animated.sequence([
      Animated.spring(scale, { toValue: 1.15, friction: 4, tension: 160, useNativeDriver }),
      Animated.parallel([
        Animated.timing(scale, { toValue: 0.9, duration: 900, useNativeDriver }),
        flyUp(flight, 140, 900),
      ]),
    ])
    // Stopping on unmount reports `finished` as false, so `onDone` runs only after a full flight.
    animation.start(({ finished }) => finished && onDone())
    return () => animation.stop()
  })
  useEffect(() => play(), [])

  return (
    <Animated.View
      style={[
        styles.burst,
        {
          top: y - 22,
          opacity: flight.fade,
          transform: [
            { translateX: x + shift },
            { translateY: flight.rise },
            { scale },
            { rotate: tilt },
          ],
        },
      ]}
    >
      <Text allowFontScaling={false} style={styles.emoji}>
        {emoji}
      </Text>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  burst: { position: 'absolute', alignSelf: 'center' },
  emoji: { fontSize: 34, lineHeight: 44 },
})
