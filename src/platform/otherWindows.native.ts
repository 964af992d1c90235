import type { UseSharedElsewhere, UseTellShared } from './otherWindows.types'

// A phone has one window.
export const useTellShared: UseTellShared = () => {}
export const useSharedElsewhere: UseSharedElsewhere = () => false
