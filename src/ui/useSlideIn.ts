import { useEffect, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { nativeDriver } from '../platform/animationDriver'
import { useReducedMotion } from '../platform/reducedMotion'

/**
 * Moves a panel into its place while the modal around it, with its dark ground, fades in; and back.
 * It comes from so far below, or from above where that is negative.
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
