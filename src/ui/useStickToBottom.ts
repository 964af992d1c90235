import type { FlashListRef } from '@shopify/flash-list'
import { type RefObject, useRef, useState } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native'
import { onUserScroll } from '../platform/onUserScroll'

/** Within this distance from the end, the list follows new rows. */
const NEAR = 60

/** Keeps a list at the bottom when rows are added or the list shrinks, unless the user has scrolled up. */
export function useStickToBottom<T>(list: RefObject<FlashListRef<T> | null>) {
  const [follows, setFollows] = useState(true)
  // Rows that are measured later also move the list.
  const movedByUser = useRef(false)

  const scroll = () => list.current?.getNativeScrollRef()?.scrollToEnd({ animated: false })

  const stay = () => {
    if (!follows) return
    movedByUser.current = false
    scroll()
  }

  return {
    /** False while the user reads older rows. */
    follows,
    goToEnd() {
      movedByUser.current = false
      setFollows(true)
      scroll()
    },
    watch: {
      ...onUserScroll(() => {
        movedByUser.current = true
      }),
      onLayout: stay,
      onContentSizeChange: stay,
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        const { contentOffset, contentSize, layoutMeasurement } = nativeEvent
        const left = contentSize.height - contentOffset.y - layoutMeasurement.height
        if (left < NEAR) setFollows(true)
        else if (movedByUser.current) setFollows(false)
      },
      // Further up, the list keeps the visible rows in place, which would prevent scrolling to the end.
      maintainVisibleContentPosition: { startRenderingFromBottom: true, disabled: follows },
    },
  }
}
