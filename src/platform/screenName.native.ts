import type { UseFocusBack, UseScreenName } from './screenName.types'

/** Phones see to both by themselves. */
export const useScreenName: UseScreenName = () => {}
export const useFocusBack: UseFocusBack = () => {}
