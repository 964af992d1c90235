import { useEffect, useEffectEvent, useState } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { useLive } from '../useLive'
import { aside, flyUp, newFlight } from './emojiFlight'

/** What the others throw rises along the edge. */
export function ReactionsOverlay() {
  const reactions = useLive((live) => live.reactions)
  const dropReaction = useLive((live) => live.dropReaction)
  return (
    <View style={styles.overlay} testID="reactions">
      {reactions.map(({ key, emoji }) => (
        <FloatingEmoji key={key} emoji={emoji} onDone={() => dropReaction(key)} />
      ))}
    </View>
  )
}

function FloatingEmoji({ emoji, onDone }: { emoji: string; onDone: () => void }) {
  const [{ flight, shift }] = useState(() => ({ flight: newFlight(), shift: aside(20) }))
  const play = useEffectEvent(() => {
    const animation = flyUp(flight, 220, 2400)
    animation.start(({ finished }) => finished && onDone())
    return () => animation.stop()
  })
  useEffect(() => play(), [])

  const transform = [{ translateX: shift }, { translateY: flight.rise }]
  return (
    <Animated.View style={[styles.emoji, { opacity: flight.fade, transform }]}>
      <Text allowFontScaling={false} style={{ fontSize: 26, lineHeight: 34 }}>
        {emoji}
      </Text>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  overlay: {
    position: 'absolute',
    end: 18,
    bottom: 90,
    width: 60,
    height: 240,
    pointerEvents: 'none',
  },
  emoji: { position: 'absolute', bottom: 0, alignSelf: 'center' },
})
