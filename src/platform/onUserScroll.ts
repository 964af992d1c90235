import { Platform } from 'react-native'

/** Props of a list that tell when the user moves it, unlike scroll events, which come by themselves too. */
export const onUserScroll = (tell: () => void): object =>
  Platform.OS === 'web'
    ? { onTouchMove: tell, onWheel: tell, onMouseDown: tell, onKeyDown: tell }
    : { onScrollBeginDrag: tell }
