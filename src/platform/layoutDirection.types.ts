export type LayoutDirection = {
  /** Whether the running app is laid out from right to left. */
  isRTL(): boolean
  /** Takes effect with the next start of the app. */
  forceRTL(rtl: boolean): void
}
