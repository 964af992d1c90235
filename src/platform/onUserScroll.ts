import { Platform } from 'react-native'

/** List props that report scrolling by the user. Scroll events alone also fire after layout changes. */
export const onUserScroll = (tell: () => void): object =>
  Platform.OS === 'web'
    ? { onTouchMove: tell, onWheel: tell, onMouseDown: tell, onKeyDown: tell }
    : { onScrollBeginDrag: tell }
