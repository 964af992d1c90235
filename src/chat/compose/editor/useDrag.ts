import { useRef, useState } from 'react'
import { PanResponder } from 'react-native'

type Drag = {
  /** Where the finger came down, on the dragged view. */
  start?(x: number, y: number): void
  /** How far the finger has travelled since. */
  move(dx: number, dy: number): void
  /** Also when the system takes the gesture away. */
  end?(): void
}

/** What a view needs to be dragged. */
export function useDrag(drag: Drag) {
  const latest = useRef(drag)
  latest.current = drag
  const [responder] = useState(() =>
    PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant: ({ nativeEvent }) =>
        latest.current.start?.(nativeEvent.locationX, nativeEvent.locationY),
      onPanResponderMove: (_, { dx, dy }) => latest.current.move(dx, dy),
      onPanResponderRelease: () => latest.current.end?.(),
      onPanResponderTerminate: () => latest.current.end?.(),
    }),
  )
  return responder.panHandlers
}
