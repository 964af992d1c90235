import { Platform } from 'react-native'

/** Converts the duration of a picked video to seconds. Phones report milliseconds, browsers seconds. */
export const pickedSeconds = (duration: number) =>
  Math.round(Platform.OS === 'web' ? duration : duration / 1000)
