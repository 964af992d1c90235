import { createContext } from 'react'

/**
 * Whether the screen around is visible. Its sheets close when it is not, because they would cover screens
 * opened by a notification or a link, and the recovery code.
 */
export const ScreenFocus = createContext(true)
