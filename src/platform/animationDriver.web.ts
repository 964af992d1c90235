/** Value for `useNativeDriver`: browsers have no such driver and warn when asked for it. */
export const nativeDriver: boolean = false
