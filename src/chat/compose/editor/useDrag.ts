import { useRef, useState } from 'react'
import { PanResponder } from 'react-native'

type Drag<Item> = {
  /** Called at the first touch, with its position on the view. */
  start?(x: number, y: number): void
  /** Called with the distance since the first touch, and the item's state at that time. */
  move(dx: number, dy: number, before: Item): void
  /** Also called if the system cancels the gesture. */
  end?(): void
}

/** Returns the touch handlers for a view that drags an item. */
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
