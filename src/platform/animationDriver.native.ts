/** Value for `useNativeDriver`: phones animate beside the script thread. */
export const nativeDriver: boolean = true
