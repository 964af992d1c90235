import type { ReactNode } from 'react'

/**
 * Keeps what is drawn as it is while `isHidden`: browsers take the size of everything on a hidden screen
 * for nothing, and lists that measure themselves would begin anew.
 */
export type Resting = (props: { isHidden: boolean; children: ReactNode }) => ReactNode
