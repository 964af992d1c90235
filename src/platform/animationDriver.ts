import { Platform } from 'react-native'

/** Value for `useNativeDriver`, which browsers don't have. */
export const nativeDriver = Platform.OS !== 'web'
