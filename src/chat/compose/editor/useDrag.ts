import { useRef, useState } from 'react'
import { PanResponder } from 'react-native'

type Drag<Item> = {
  /** Where the finger came down, on the dragged view. */
  start?(x: number, y: number): void
  /** How far the finger has travelled since, and what the item was like then. */
  move(dx: number, dy: number, before: Item): void
  /** Also when the system takes the gesture away. */
  end?(): void
}

/** What a view needs for an item to be dragged by it. */
export function useDrag<Item>(item: Item, drag: Drag<Item>) {
  const latest = useRef({ item, ...drag })
  latest.current = { item, ...drag }
  const [responder] = useState(() => {
    let before = item
    return PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant({ nativeEvent }) {
        before = latest.current.item
        latest.current.start?.(nativeEvent.locationX, nativeEvent.locationY)
      },
      onPanResponderMove: (_, { dx, dy }) => latest.current.move(dx, dy, before),
      onPanResponderRelease: () => latest.current.end?.(),
      onPanResponderTerminate: () => latest.current.end?.(),
    })
  })
  return responder.panHandlers
}
