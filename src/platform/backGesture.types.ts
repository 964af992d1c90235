/**
 * Lets the system's back action lead through the app. `goBack` answers false on the first screen,
 * where the action leaves the app.
 */
export type UseBackGesture = (goBack: () => boolean) => void

/**
 * While there is something to close on a screen, the back action closes that first. Browsers have
 * to be told of layers above the screens too, and how high they lie.
 */
export type UseBackCloses = (close: (() => void) | null, height?: number) => void
