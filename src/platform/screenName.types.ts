/** Tells whoever listens to the screen, or goes by keyboard, where they are. */
export type UseScreenName = (name: string) => void

/** On the way back to a screen, brings the keyboard to the button that led away from it. */
export type UseFocusBack = (isFocused: boolean) => void
