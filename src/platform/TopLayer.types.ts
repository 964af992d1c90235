import type { ReactNode } from 'react'

/**
 * The layers above all sheets and modals, lowest first: dialogs of the app, alerts, the privacy cover and
 * the app lock, and the system's prompts, which the lock needs.
 */
export type Level = 'dialog' | 'alert' | 'cover' | 'prompt'

export type TopLayerProps = {
  visible: boolean
  children?: ReactNode
  /** Defaults to the layer of the privacy cover and the app lock. */
  level?: Level
  /** If false, touches and key presses reach the content below. */
  blocking?: boolean
  /** The system's back gesture, or Escape in a browser. */
  onBack?: () => void
}
