import type { FlashListRef } from '@shopify/flash-list'
import { type RefObject, useRef, useState } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native'

/** So close to the end a reader still wants to see what comes. */
const NEAR = 60

/** For so long after a change the list moves by itself, since rows turn out higher or lower. */
const SETTLES_MS = 150

/** Whoever reads the newest row of a list stays with it, whatever comes and however room shrinks. */
export function useFollowEnd<T>(list: RefObject<FlashListRef<T> | null>) {
  const [follows, setFollows] = useState(true)
  const changedAt = useRef(0)

  const scroll = () => list.current?.getNativeScrollRef()?.scrollToEnd({ animated: false })

  const stay = () => {
    changedAt.current = Date.now()
    if (follows) scroll()
  }

  return {
    goToEnd() {
      setFollows(true)
      scroll()
    },
    watch: {
      onLayout: stay,
      onContentSizeChange: stay,
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        const { contentOffset, contentSize, layoutMeasurement } = nativeEvent
        const left = contentSize.height - contentOffset.y - layoutMeasurement.height
        if (left < NEAR) setFollows(true)
        else if (Date.now() - changedAt.current > SETTLES_MS) setFollows(false)
      },
      // Further up the list holds on to the rows in view, which would work against going to the end.
      maintainVisibleContentPosition: { startRenderingFromBottom: true, disabled: follows },
    },
  }
}
