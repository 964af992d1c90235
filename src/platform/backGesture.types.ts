/**
 * Handles the system's back action. `goBack` returns false on the first screen, where the action leaves
 * the app.
 */
export type UseBackGesture = (goBack: () => boolean) => void

/**
 * Makes the back action close something before it leaves the screen. Browsers also need the z-index of
 * layers above the screens.
 */
export type UseBackCloses = (close: (() => void) | null, height?: number) => void
