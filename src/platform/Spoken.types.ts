import type { ReactNode } from 'react'

/** Has a screen reader say a text that changes by itself, where marking it as such does not do. */
export type Spoken = (props: { text: string }) => ReactNode
