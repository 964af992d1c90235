import { type ReactNode, useRef, useState } from 'react'
import {
  ActivityIndicator,
  type RefreshControlProps,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { color, disc } from '../ui/theme'

/** Releasing after this distance reloads. */
const RELOAD_DISTANCE = 70

/**
 * Pull to refresh for browsers, where react-native-web's control does nothing. Wraps the scroll view.
 */
export function RefreshControl({ refreshing, onRefresh, ...props }: RefreshControlProps) {
  const { children, style } = props as { children?: ReactNode; style?: ViewStyle }
  const start = useRef<{ x: number; y: number } | null>(null)
  const [pulled, setPulled] = useState(0)

  const begin = (event: TouchLike) => {
    const list = event.currentTarget.firstElementChild as HTMLElement
    // Otherwise the browser would reload the whole page.
    list.style.overscrollBehaviorY = 'contain'
    const [finger] = event.nativeEvent.touches
    const isPull = finger && list.scrollTop <= 0 && !refreshing
    start.current = isPull ? { x: finger.clientX, y: finger.clientY } : null
  }

  const move = (event: TouchLike) => {
    const [finger] = event.nativeEvent.touches
    if (!start.current || !finger) return
    const down = finger.clientY - start.current.y
    const sideways = Math.abs(finger.clientX - start.current.x)
    // A gesture that begins downwards or sideways is scrolling.
    if (pulled === 0 && (down < 0 || sideways > Math.abs(down))) start.current = null
    else setPulled(Math.max(0, down) / 2)
  }

  const end = () => {
    if (pulled >= RELOAD_DISTANCE) onRefresh?.()
    start.current = null
    setPulled(0)
  }

  const touch = { onTouchStart: begin, onTouchMove: move, onTouchEnd: end, onTouchCancel: end }
  const shown = refreshing ? RELOAD_DISTANCE : Math.min(pulled, RELOAD_DISTANCE + 20)

  return (
    // These are browser events, which the types of React Native don't include.
    <View style={style} {...(touch as object)}>
      {children}
      {shown > 0 && (
        <View style={[styles.bubble, { top: shown - 50, opacity: shown / RELOAD_DISTANCE }]}>
          <ActivityIndicator size="small" color={color.primary} />
        </View>
      )}
    </View>
  )
}

type TouchLike = { currentTarget: HTMLElement; nativeEvent: TouchEvent }

const styles = StyleSheet.create({
  bubble: {
    ...disc(36),
    position: 'absolute',
    alignSelf: 'center',
    backgroundColor: color.surface,
    boxShadow: '0 2px 8px rgba(13,21,38,0.18)',
    pointerEvents: 'none',
  },
})
