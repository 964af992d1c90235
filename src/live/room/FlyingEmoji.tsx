/*
 * Animates one emoji upwards until it is transparent, then calls `onDone`. There are two forms:
 * without `at` it starts at the bottom edge and flies at once, and with `at` it first pops up at
 * the tapped point. The emoji stays mounted after its flight, so its owner has to remove it.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { Animated, Easing, StyleSheet } from 'react-native'
import { nativeDriver } from '../../platform/animationDriver'
import { Text } from '../../ui/Text'

type Props = {
  emoji: string
  size: number
  /** The height in points, and the duration. */
  height: number
  /**
   * In milliseconds, for the flight alone. With `at`, the spring before it takes extra time.
   */
  duration: number
  /** The position of a tap: from the middle and from the top. */
  at?: { x: number; y: number }
  /**
   * Called only if the animation runs to its end, not if unmounting stops it.
   */
  onDone: () => void
}

/** Returns a random number from -limit to limit. */
const aside = (limit: number) => (Math.random() * 2 - 1) * limit

/** An emoji that rises and fades out. */
export function FlyingEmoji({ emoji, size, height, duration, at, onDone }: Props) {
  // The initialiser runs once, so the random shift and tilt stay the same over later renders and
  // the emoji does not jump.
  const [{ scale, rise, fade, shift, tilt }] = useState(() => ({
    scale: new Animated.Value(at ? 0.3 : 1),
    rise: new Animated.Value(0),
    fade: new Animated.Value(1),
    shift: aside(at ? 15 : 20),
    tilt: `${at ? Math.round(aside(15)) : 0}deg`,
  }))

  // An effect event lets the mount effect read the props without depending on them. A change of
  // props during the flight therefore does not restart it.
  const play = useEffectEvent(() => {
    const useNativeDriver = nativeDriver
    const flight = Animated.parallel([
      Animated.timing(rise, {
        toValue: -height,
        duration,
        easing: Easing.out(Easing.quad),
        useNativeDriver,
      }),
      Animated.timing(fade, {
        toValue: 0,
        duration,
        easing: Easing.in(Easing.quad),
        useNativeDriver,
      }),
      Animated.timing(scale, { toValue: at ? 0.9 : 1, duration, useNativeDriver }),
    ])
    const spring = { toValue: 1.15, friction: 4, tension: 160, useNativeDriver }
    // With `at`, the scale springs from 0.3 to 1.15 and then shrinks to 0.9 during the flight. The
    // emoji neither rises nor fades until the spring has settled.
    const animation = at ? Animated.sequence([Animated.spring(scale, spring), flight]) : flight
    animation.start(({ finished }) => finished && onDone())
    return () => animation.stop()
  })
  useEffect(() => play(), [])

  // `at.x` counts from the middle because the style centres the emoji; 0 keeps it there, apart
  // from the random shift.
  const transform = [
    { translateX: (at?.x ?? 0) + shift },
    { translateY: rise },
    { scale },
    { rotate: tilt },
  ]
  return (
    <Animated.View
      style={[styles.emoji, at ? { top: at.y - 22 } : { bottom: 0 }, { opacity: fade, transform }]}
    >
      <Text allowFontScaling={false} style={{ fontSize: size, lineHeight: size * 1.3 }}>
        {emoji}
      </Text>
    </Animated.View>
  )
}

const styles = StyleSheet.create({ emoji: { position: 'absolute', alignSelf: 'center' } })
