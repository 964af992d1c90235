import { ScrollView, type ScrollViewProps } from 'react-native'
import type { ListScroller as Component } from './ListScroller.types'

/**
 * The toolkit tells the end of a scroll a moment late. For browsers, what is hidden by then stands at
 * its beginning, and there the list would go on drawing when it shows again.
 */
export const ListScroller: Component = ({ onScroll, ...props }: ScrollViewProps) => (
  <ScrollView
    {...props}
    scrollEventThrottle={1}
    onScroll={(event) => event.nativeEvent.layoutMeasurement.height > 0 && onScroll?.(event)}
  />
)
