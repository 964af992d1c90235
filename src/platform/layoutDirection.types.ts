export type LayoutDirection = {
  /** Whether the running app is laid out from right to left. */
  isRTL(): boolean
  /** Takes effect with the next start of the app. */
  forceRTL(rtl: boolean): void
  /**
   * What every text needs to begin where the layout does. Phones see to it themselves; browsers go by
   * the letters, so that a name in Latin letters would stand on the wrong side of an Arabic screen.
   */
  textStart: { textAlign: 'right' } | undefined
}
