/** Keeps the app's windows off screenshots and recordings while at least one holder has it on. */
export type ScreenGuard = { enable(): void; disable(): void }
