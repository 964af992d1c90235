import { useEffect, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { nativeDriver } from '../platform/animationDriver'
import { useReducedMotion } from '../platform/reducedMotion'

/**
 * Slides a panel in while the modal around it fades in, and out again. `from` is the distance from below,
 * or from above if negative.
 */
export function useSlideIn(visible: boolean, from = 320) {
  const lessMotion = useReducedMotion()
  const [offset] = useState(() => new Animated.Value(from))
  useEffect(() => {
    Animated.timing(offset, {
      toValue: visible ? 0 : from,
      duration: lessMotion ? 0 : 260,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: nativeDriver,
    }).start()
  }, [visible, from, offset, lessMotion])
  return { transform: [{ translateY: offset }] }
}
