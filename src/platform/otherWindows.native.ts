/*
 * Meets the contract for several windows with functions that do nothing, and answers that no other
 * window shares the screen.
 */
import type {
  FollowSession,
  TellSessionChanged,
  UseSharedElsewhere,
  UseTellShared,
} from './otherWindows.types'

// A phone has one window.
export const useTellShared: UseTellShared = () => {}
export const useSharedElsewhere: UseSharedElsewhere = () => false
export const tellSessionChanged: TellSessionChanged = () => {}
export const followSession: FollowSession = () => {}
