type Look = {
  fontSize: number
  /** How many lines the text may take. */
  lines: number
  /** The least share of its size at which it can still be read. */
  smallest: number
}

/** A `ref` that draws a text smaller until it fits into its lines: phones do so by themselves. */
export type FitText = (look: Look) => ((element: unknown) => void) | undefined
