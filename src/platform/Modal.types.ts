import type { ReactNode } from 'react'

/** A layer over the whole phone, system bars included: its content keeps off them by the safe insets. */
export type ModalProps = {
  /** True when absent. */
  visible?: boolean
  transparent?: boolean
  animationType?: 'none' | 'fade' | 'slide'
  /** iPhones leave a strip of what lies below at the top. */
  presentationStyle?: 'pageSheet'
  supportedOrientations?: ('portrait' | 'landscape')[]
  /** It may show a secret: it opens once nobody can take a picture of it. */
  secret?: boolean
  /** The system's back gesture, or Escape in a browser. */
  onRequestClose: () => void
  children?: ReactNode
}
