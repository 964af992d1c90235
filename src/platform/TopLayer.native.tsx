import { Modal, Platform, StyleSheet, View } from 'react-native'
import { FullWindowOverlay } from 'react-native-screens'
import type { TopLayerProps } from './TopLayer.types'

/** A full-screen layer above everything, including open modals. */
export function TopLayer({ visible, blocking = true, onBack, children }: TopLayerProps) {
  if (!visible) return null
  const content = <View style={[styles.fill, !blocking && styles.open]}>{children}</View>
  // iOS shows one modal at a time, but can have windows above it. On Android, the newest modal is on top.
  if (Platform.OS === 'ios') return <FullWindowOverlay>{content}</FullWindowOverlay>
  return (
    <Modal
      visible
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onBack}
    >
      {content}
    </Modal>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  open: { pointerEvents: 'none' },
})
