/*
 * Returns no `ref` for any look, so nothing is measured here.
 */
import type { FitText } from './fitText.types'

export const fitText: FitText = () => undefined
