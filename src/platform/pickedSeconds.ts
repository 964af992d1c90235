import { Platform } from 'react-native'

/** The length of a picked video, which the picker tells in milliseconds, but in seconds in a browser. */
export const pickedSeconds = (duration: number) =>
  Math.round(Platform.OS === 'web' ? duration : duration / 1000)
