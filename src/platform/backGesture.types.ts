/**
 * Lets the system's back action lead through the app. `goBack` answers false on the first screen,
 * where the action leaves the app.
 */
export type UseBackGesture = (goBack: () => boolean) => void
