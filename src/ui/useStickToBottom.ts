import type { FlashListRef } from '@shopify/flash-list'
import { type RefObject, useRef, useState } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native'
import { onUserScroll } from '../platform/onUserScroll'

/** So close to the end a reader still wants to see what comes. */
const NEAR = 60

/** Whoever reads the newest row of a list stays with it, whatever comes and however room shrinks. */
export function useStickToBottom<T>(list: RefObject<FlashListRef<T> | null>) {
  const [follows, setFollows] = useState(true)
  // Rows that turn out higher or lower move the list too, sooner or later.
  const movedByUser = useRef(false)

  const scroll = () => list.current?.getNativeScrollRef()?.scrollToEnd({ animated: false })

  const stay = () => {
    if (!follows) return
    movedByUser.current = false
    scroll()
  }

  return {
    /** False while older rows are read. */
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
      // Further up the list holds on to the rows in view, which would work against going to the end.
      maintainVisibleContentPosition: { startRenderingFromBottom: true, disabled: follows },
    },
  }
}
