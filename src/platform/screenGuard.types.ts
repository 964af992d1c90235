/** Keeps the app's windows off screenshots and recordings while at least one holder has it on. */
export type ScreenGuard = {
  /** Ends when it is in force, or when the device cannot do it: the screen shows either way. */
  enable(): Promise<void>
  disable(): void
}

/** Whether something is shown now that only the app itself can hide from a shared screen. */
export type UseBareSecret = () => boolean
