/*
 * Turns a tap into a random emoji, which is reported to the owner and also drawn where the finger
 * was. Touching down decides whether the tap counts, and lifting the finger sends it. Each burst
 * stays in a list until its animation removes it.
 */
import { type ReactNode, useRef, useState } from 'react'
import {
  type GestureResponderEvent,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { FlyingEmoji } from './FlyingEmoji'
import { REACTIONS } from './reactions'

/**
 * The newest 20 bursts are kept, so fast tapping drops the oldest ones before their flight ends.
 */
const BURSTS = 20

type Props = {
  children: ReactNode
  style?: StyleProp<ViewStyle>
  onReact: (emoji: string) => void
  /** Called when the finger goes down. */
  shouldReact?: () => boolean
}

type Burst = { key: number; emoji: string; x: number; y: number }

/** Sends a reaction for taps that its children don't handle. */
export function TapToReact({ children, style, onReact, shouldReact }: Props) {
  const [bursts, setBursts] = useState<Burst[]>([])
  const area = useRef<View>(null)
  // Set when the finger goes down and read when it lifts, so a change in between doesn't alter the
  // decision.
  const reacts = useRef(true)
  const count = useRef(0)

  const react = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => {
    if (!reacts.current) return
    const emoji = REACTIONS[Math.floor(Math.random() * REACTIONS.length)] ?? ''
    const key = ++count.current
    // The position arrives in a callback, in window coordinates. With left 0, width 400 and pageX
    // 300, x is 300 - 0 - 200 = 100, right of the middle.
    area.current?.measureInWindow((left, top, width) => {
      const burst = { key, emoji, x: pageX - left - width / 2, y: pageY - top }
      setBursts((before) => [...before, burst].slice(-BURSTS))
    })
    onReact(emoji)
  }

  return (
    <View
      ref={area}
      testID="tap-to-react"
      style={style}
      onStartShouldSetResponder={() => true}
      onResponderGrant={() => {
        reacts.current = shouldReact?.() ?? true
      }}
      onResponderRelease={react}
    >
      {children}
      <View style={[StyleSheet.absoluteFill, { pointerEvents: 'none' }]}>
        {bursts.map(({ key, ...burst }) => (
          <TapBurst
            key={key}
            {...burst}
            onDone={() => setBursts((current) => current.filter((other) => other.key !== key))}
          />
        ))}
      </View>
    </View>
  )
}

/** The user's own reaction, at the position of the tap. */
const TapBurst = ({ x, y, ...burst }: Omit<Burst, 'key'> & { onDone: () => void }) => (
  <FlyingEmoji {...burst} at={{ x, y }} size={34} height={140} duration={900} />
)
