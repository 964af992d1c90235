import type { ReactNode } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'

/** A layer over the whole screen. It includes the system bars, so its content needs the safe area insets. */
export type ModalProps = {
  /** Defaults to true. */
  visible?: boolean
  transparent?: boolean
  animationType?: 'none' | 'fade' | 'slide'
  /** On iOS, the screen below stays visible at the top. */
  presentationStyle?: 'pageSheet'
  supportedOrientations?: ('portrait' | 'landscape')[]
  /** For content that may show secrets. The modal opens when screen capture is blocked. */
  secret?: boolean
  /** The system's back gesture, or Escape in a browser. */
  onRequestClose: () => void
  /** Style of the column that stays above the keyboard. */
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}
