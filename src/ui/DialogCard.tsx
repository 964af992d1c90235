/*
 * Frames a dialog's content in a modal. It holds no state: the backdrop, the system's close
 * request and the optional button all just call `onClose`, and the caller must then stop rendering
 * it.
 */
import type { ReactNode } from 'react'
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useT } from '../i18n/i18n'
import { Modal } from '../platform/Modal'
import { Text } from './Text'
import { Touch } from './Touch'
import { centred, color } from './theme'

type Props = {
  onClose: () => void
  /** If true, tapping beside the card does not close it. */
  keepOpen?: boolean
  /** Adds a "Cancel" button at the bottom. */
  withCancel?: boolean
  /** The card may show a secret, see `ModalProps`. */
  secret?: boolean
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** A centred card over the dimmed screen. */
export function DialogCard(props: Props) {
  const { onClose, keepOpen, withCancel, secret, style, children } = props
  const t = useT()
  // The backdrop comes before the card and so lies beneath it; in the reverse order it would take
  // the card's taps. `keepOpen` removes only the backdrop, so the other ways to close remain.
  return (
    <Modal
      transparent
      secret={secret}
      animationType="fade"
      onRequestClose={onClose}
      style={styles.layer}
    >
      {!keepOpen && <Pressable tabIndex={-1} onPress={onClose} style={StyleSheet.absoluteFill} />}
      <View style={[styles.card, withCancel && styles.overCancel, style]}>
        {children}
        {withCancel && (
          <Touch onPress={onClose} style={styles.cancel}>
            <Text style={styles.cancelText}>{t('取消')}</Text>
          </Touch>
        )}
      </View>
    </Modal>
  )
}

/**
 * `overCancel` drops the card's bottom padding because the button brings its own 16.
 */
const styles = StyleSheet.create({
  layer: { ...centred, paddingHorizontal: 24, backgroundColor: 'rgba(8,16,32,0.55)' },
  card: {
    width: '100%',
    maxWidth: 360,
    maxHeight: '92%',
    padding: 20,
    borderRadius: 18,
    backgroundColor: color.surface,
  },
  overCancel: { paddingTop: 8, paddingBottom: 0 },
  cancel: { alignItems: 'center', paddingVertical: 16 },
  cancelText: { fontSize: 15, fontWeight: '600', color: color.muted },
})
