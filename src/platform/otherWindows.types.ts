/** Tells the other windows of this browser whether this one shares the screen. */
export type UseTellShared = (isShared: boolean) => void

/** Whether another window of this browser shares the screen, and so perhaps this one too. */
export type UseSharedElsewhere = () => boolean

/** The session has changed: other windows of this browser still show the former one. */
export type TellSessionChanged = () => void

/** Starts this window anew whenever another one has changed the session. */
export type FollowSession = () => void
