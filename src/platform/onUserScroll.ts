import { Platform } from 'react-native'

/** List props that report scrolling by the user. Scroll events alone also fire after layout changes. */
export const onUserScroll = (onScroll: () => void): object =>
  Platform.OS === 'web'
    ? { onTouchMove: onScroll, onWheel: onScroll, onMouseDown: onScroll, onKeyDown: onScroll }
    : { onScrollBeginDrag: onScroll }
