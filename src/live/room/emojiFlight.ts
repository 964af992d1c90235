import { Animated, Easing } from 'react-native'
import { nativeDriver } from '../../platform/animationDriver'

type Flight = { rise: Animated.Value; fade: Animated.Value }

export const newFlight = (): Flight => ({
  rise: new Animated.Value(0),
  fade: new Animated.Value(1),
})

/** Up by `height` points, quickly at first, and out of sight towards the end. */
export const flyUp = ({ rise, fade }: Flight, height: number, duration: number) =>
  Animated.parallel([
    Animated.timing(rise, {
      toValue: -height,
      duration,
      easing: Easing.out(Easing.quad),
      useNativeDriver: nativeDriver,
    }),
    Animated.timing(fade, {
      toValue: 0,
      duration,
      easing: Easing.in(Easing.quad),
      useNativeDriver: nativeDriver,
    }),
  ])

/** Somewhere from -limit to limit. */
export const aside = (limit: number) => (Math.random() * 2 - 1) * limit
