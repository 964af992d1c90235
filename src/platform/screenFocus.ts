import { createContext } from 'react'

/**
 * Whether the screen around is the one that people see. Its sheets show only then: what a notification
 * or a link opens would else lie below them, and so would a recovery code.
 */
export const ScreenFocus = createContext(true)
