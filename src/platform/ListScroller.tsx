import type { FlashListProps } from '@shopify/flash-list'
import { Platform, ScrollView, type ScrollViewProps } from 'react-native'

/**
 * The scroll view of a long list. react-native-web reports the end of a scroll with a delay. A browser has
 * reset the position of a screen that is hidden by then, so the list would show its first rows again.
 * Phones keep the position and use the list's own scroll view.
 */
export const ListScroller: FlashListProps<unknown>['renderScrollComponent'] =
  Platform.OS === 'web'
    ? ({ onScroll, ...props }: ScrollViewProps) => (
        <ScrollView
          {...props}
          scrollEventThrottle={1}
          onScroll={(event) => event.nativeEvent.layoutMeasurement.height > 0 && onScroll?.(event)}
        />
      )
    : undefined
