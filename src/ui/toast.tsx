/*
 * Shows one short message at a time near the bottom of the screen. `toast` can be called outside
 * components: it writes the text to the store and starts a timer that empties it again.
 * `ToastHost` must be mounted for the text to appear, and fades it in and out as the store
 * changes.
 */
import { useEffect, useRef, useState } from 'react'
import { AccessibilityInfo, Animated, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { create } from 'zustand'
import { nativeDriver } from '../platform/animationDriver'
import { Text } from './Text'

/** `seq` distinguishes two toasts with the same text. */
export const useToastStore = create<{ msg: string; seq: number }>()(() => ({ msg: '', seq: 0 }))

let hideTimer: ReturnType<typeof setTimeout> | undefined

/** Shows a translated line for a moment. Replaces the previous toast. */
export function toast(msg: string, ms = 1600): void {
  if (!msg) return
  // Otherwise the timer of an earlier toast would hide this one too soon: with toasts at 0 and
  // 1000 ms, the second would vanish at 1600 instead of 2600.
  clearTimeout(hideTimer)
  useToastStore.setState(({ seq }) => ({ msg, seq: seq + 1 }))
  AccessibilityInfo.announceForAccessibility(msg) // For phones. Browsers use the role below.
  hideTimer = setTimeout(() => useToastStore.setState({ msg: '' }), ms)
}

export function ToastHost() {
  const { msg, seq } = useToastStore()
  // Keeps the text during the fade-out, when `msg` is already empty.
  const [shown, setShown] = useState('')
  const opacity = useRef(new Animated.Value(0)).current
  const { bottom } = useSafeAreaInsets()

  // With `seq`, a repeated text restarts the animation.
  useEffect(() => {
    if (msg) setShown(msg)
    Animated.timing(opacity, {
      toValue: msg ? 1 : 0,
      duration: msg ? 150 : 200,
      useNativeDriver: nativeDriver,
    }).start(({ finished }) => {
      // A toast that arrives during the fade-out interrupts it, so `finished` is false and the new
      // text stays.
      if (finished && !msg) setShown('')
    })
  }, [msg, seq, opacity])

  if (!shown) return null
  return (
    <View style={[styles.layer, { bottom: bottom + 96 }]}>
      <Animated.View role="status" style={[styles.pill, { opacity }]}>
        <Text style={styles.text}>{shown}</Text>
      </Animated.View>
    </View>
  )
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', left: 24, right: 24, alignItems: 'center', pointerEvents: 'none' },
  pill: {
    maxWidth: '100%',
    backgroundColor: 'rgba(20,24,32,0.92)',
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderRadius: 20,
  },
  text: { color: '#fff', fontSize: 14, fontWeight: '600', textAlign: 'center' },
})
