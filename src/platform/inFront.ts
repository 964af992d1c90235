import { createContext } from 'react'

/**
 * Whether the screen around is the one that people see. Its sheets show only then: what a notification
 * or a link opens would else lie below them. Outside of screens it is always so.
 */
export const InFront = createContext(true)
