import type { FlashListProps } from '@shopify/flash-list'
import { Platform, ScrollView, type ScrollViewProps } from 'react-native'

/**
 * What a long list scrolls in; the list's own view on phones, whose hidden screens keep their place. The
 * toolkit tells the end of a scroll a moment late. For browsers, what is hidden by then stands at its
 * beginning, and there the list would go on drawing when it shows again.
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
