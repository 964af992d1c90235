/*
 * Turns touches into a scale and an offset held in animated values, so a gesture moves the view
 * without rendering React. `useZoom` keeps one `createZoom` result for the life of the component.
 * Each gesture copies `saved` to `current` and changes `current` as the fingers move; `end` then
 * stores it, or treats the touch as a tap.
 */
import { useState } from 'react'
import { Animated, type GestureResponderEvent, PanResponder } from 'react-native'
import { nativeDriver } from '../../platform/animationDriver'

const MAX_SCALE = 4
const DOUBLE_TAP_SCALE = 2.2
const DOUBLE_TAP_MS = 300
/** Smaller scales count as not zoomed. */
const isZoomed = (scale: number) => scale > 1.02

type Touches = GestureResponderEvent['nativeEvent']['touches']

const distanceBetween = ([first, second]: Touches) =>
  first && second ? Math.hypot(first.pageX - second.pageX, first.pageY - second.pageY) : 0

/** Zooms a view with a pinch or double tap, and moves it while zoomed. */
export function useZoom() {
  const [zoom] = useState(createZoom)
  return zoom
}

function createZoom() {
  const scale = new Animated.Value(1)
  const offset = new Animated.ValueXY()
  // The position after the last gesture, and during the current one.
  const saved = { scale: 1, x: 0, y: 0 }
  let current = { ...saved }
  let pinchStart = 0
  let lastTapAt = 0

  const animate = (toScale: number) =>
    Animated.timing(scale, { toValue: toScale, duration: 160, useNativeDriver: nativeDriver })

  function reset(isAnimated: boolean) {
    Object.assign(saved, { scale: 1, x: 0, y: 0 })
    current = { ...saved }
    if (!isAnimated) {
      scale.setValue(1)
      offset.setValue({ x: 0, y: 0 })
      return
    }
    const home = { toValue: { x: 0, y: 0 }, duration: 160, useNativeDriver: nativeDriver }
    Animated.parallel([animate(1), Animated.timing(offset, home)]).start()
  }

  function doubleTap() {
    if (isZoomed(saved.scale)) return reset(true)
    saved.scale = DOUBLE_TAP_SCALE
    animate(DOUBLE_TAP_SCALE).start()
  }

  function end(isTap: boolean) {
    pinchStart = 0
    if (isTap) {
      const isSecond = Date.now() - lastTapAt < DOUBLE_TAP_MS
      // Clearing the time keeps a third quick tap from pairing with the second: of three taps 200
      // ms apart, the second zooms and the third starts a new pair.
      lastTapAt = isSecond ? 0 : Date.now()
      if (isSecond) doubleTap()
      return
    }
    Object.assign(saved, current)
    if (!isZoomed(saved.scale)) reset(true)
  }

  const responder = PanResponder.create({
    onStartShouldSetPanResponder: () => true,
    onPanResponderTerminationRequest: () => false,
    onPanResponderGrant() {
      current = { ...saved }
    },
    onPanResponderMove({ nativeEvent }, { dx, dy }) {
      const distance = distanceBetween(nativeEvent.touches)
      if (distance) {
        // The finger distance that stands for scale 1, fixed at the first move with two fingers.
        // At scale 2 with the fingers 100 apart it is 50, so 150 apart gives scale 3.
        pinchStart ||= distance / current.scale
        current.scale = Math.min(MAX_SCALE, Math.max(1, distance / pinchStart))
        scale.setValue(current.scale)
      }
      // Tests the scale from before this gesture, so the first pinch does not also move the view.
      if (isZoomed(saved.scale)) {
        Object.assign(current, { x: saved.x + dx, y: saved.y + dy })
        offset.setValue(current)
      }
    },
    onPanResponderRelease: (_, { dx, dy }) => end(!pinchStart && Math.hypot(dx, dy) < 8),
    onPanResponderTerminate: () => end(false),
  })

  // The offset comes before the scale, so a finger movement of 10 shifts the view by 10 at any
  // zoom.
  return {
    reset,
    handlers: responder.panHandlers,
    transform: [...offset.getTranslateTransform(), { scale }],
  }
}
