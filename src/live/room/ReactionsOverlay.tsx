/*
 * Lets each reaction in the store fly up once. When its animation ends, the emoji removes itself
 * by its key, so the list doesn't keep growing.
 */
import { StyleSheet, View } from 'react-native'
import { useLive } from '../useLive'
import { FlyingEmoji } from './FlyingEmoji'

/** Shows the reactions of other people. */
export function ReactionsOverlay() {
  const reactions = useLive((live) => live.reactions)
  const dropReaction = useLive((live) => live.dropReaction)
  return (
    <View style={styles.overlay} testID="reactions">
      {reactions.map(({ key, emoji }) => (
        <FlyingEmoji
          key={key}
          emoji={emoji}
          size={26}
          height={220}
          duration={2400}
          onDone={() => dropReaction(key)}
        />
      ))}
    </View>
  )
}

/**
 * The strip lies over the room's content, so it must let touches through to what is below.
 */
const styles = StyleSheet.create({
  overlay: {
    position: 'absolute',
    end: 18,
    bottom: 90,
    width: 60,
    height: 240,
    pointerEvents: 'none',
  },
})
