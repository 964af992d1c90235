import type { UseTypedKeys } from './typedKeys.types'

/** Phones have the keys that the app draws. */
export const useTypedKeys: UseTypedKeys = () => {}
