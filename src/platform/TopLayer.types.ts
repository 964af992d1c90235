import type { ReactNode } from 'react'

/**
 * What lies above what, lowest first: a dialog of the app above all sheets and modals, an alert,
 * the privacy cover and the app lock, and the system's own prompts, which the lock itself needs.
 */
export type Level = 'dialog' | 'alert' | 'cover' | 'prompt'

export type TopLayerProps = {
  visible: boolean
  children?: ReactNode
  /** The privacy cover and the app lock when absent. */
  level?: Level
  /** False lets touches and the keyboard through to what lies below. */
  blocking?: boolean
  /** The system's back gesture, or Escape in a browser. */
  onBack?: () => void
}
