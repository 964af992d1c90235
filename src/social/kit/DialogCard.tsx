/*
 * Shows its children on a centred card inside a transparent modal. The backdrop, the cancel button
 * and the system's close request all call onClose. The card has no state for being open, so the
 * caller closes it by no longer rendering it.
 */
import type { ReactNode } from 'react'
import { Modal, Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'

type Props = { onClose: () => void; children: ReactNode }

/** A card over the dimmed screen, with "Cancel" at its foot. */
export function DialogCard({ onClose, children }: Props) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  // The backdrop comes before the card as its sibling, so it lies behind it and a press on the
  // card doesn't close the dialog. It is kept out of the tab order, where the cancel button does
  // the same job.
  return (
    <Modal transparent animationType="fade" onRequestClose={onClose}>
      <View style={styles.layer}>
        <Pressable tabIndex={-1} onPress={onClose} style={styles.backdrop} />
        <View style={styles.card}>
          {children}
          <Pressable role="button" onPress={onClose} style={styles.cancel}>
            <Text style={styles.cancelText}>{t('取消')}</Text>
          </Pressable>
        </View>
      </View>
    </Modal>
  )
}

/**
 * On a screen 400 wide, the padding leaves the card 352; from 408 on it stays at 360.
 */
const makeStyles = (color: Palette) =>
  StyleSheet.create({
    layer: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 24 },
    backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(8,16,32,0.45)' },
    card: {
      width: '100%',
      maxWidth: 360,
      paddingHorizontal: 20,
      paddingTop: 8,
      borderRadius: 18,
      backgroundColor: color.surface,
    },
    cancel: { alignItems: 'center', paddingVertical: 16 },
    cancelText: { fontSize: 15, fontWeight: '600', color: color.muted },
  })
