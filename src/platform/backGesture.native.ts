import type { UseBackGesture } from './backGesture.types'

/** Phones hand the back action to the navigator and to open modals by themselves. */
export const useBackGesture: UseBackGesture = () => {}
