import type { FlashListRef } from '@shopify/flash-list'
import { type RefObject, useRef } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native'

/** So close to the end a reader still wants to see what comes. */
const NEAR = 60

/** Whoever reads the newest row of a list stays with it, whatever comes and however room shrinks. */
export function useFollowEnd<T>(list: RefObject<FlashListRef<T> | null>) {
  const follows = useRef(true)
  const before = useRef({ top: 0, height: 0 })

  const stay = () => {
    if (follows.current) list.current?.getNativeScrollRef()?.scrollToEnd({ animated: false })
  }

  return {
    goToEnd() {
      follows.current = true
      stay()
    },
    watch: {
      onLayout: stay,
      onContentSizeChange: stay,
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        const { contentOffset, contentSize, layoutMeasurement } = nativeEvent
        const { y: top } = contentOffset
        const { height } = contentSize
        // The list also moves up by itself when rows turn out lower than expected.
        const userWentUp = top < before.current.top && height >= before.current.height
        if (height - top - layoutMeasurement.height < NEAR) follows.current = true
        else if (userWentUp) follows.current = false
        before.current = { top, height }
      },
    },
  }
}
