import type { ReactNode } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'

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
  /** Of the column that keeps above the keyboard, which counts what it has of `paddingBottom`. */
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}
