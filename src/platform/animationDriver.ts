import { Platform } from 'react-native'

/** Value for `useNativeDriver`: phones animate beside the script thread, browsers have no such driver. */
export const nativeDriver = Platform.OS !== 'web'
