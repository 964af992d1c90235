/*
 * Puts its children in a modal on black, with a close button on top. While the modal is visible,
 * the screen that contains it may rotate; hiding the modal or unmounting this component locks it
 * to portrait again. The caller owns the visible flag, and both ways of closing only call onClose.
 */
import { useNavigation } from '@react-navigation/native'
import { type ReactNode, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useT } from '../../i18n/i18n'
import { Modal } from '../../platform/Modal'
import { Touch } from '../../ui/Touch'
import { PGlyph } from '../ui/LiveGlyph'

type Props = { visible: boolean; onClose: () => void; children: ReactNode }

/** Shows the stage or a shared screen in full screen, in any orientation. */
export function StageFullscreen({ visible, onClose, children }: Props) {
  const t = useT()
  const navigation = useNavigation()
  // Insets keep the close button and the bottom controls clear of the device's edges: a top inset
  // of 47 places the button at 53.
  const { top, right, bottom } = useSafeAreaInsets()

  // All other screens stay in portrait.
  useEffect(() => {
    // While hidden it sets no option at all, so merely mounting this component doesn't touch the
    // orientation.
    if (!visible) return
    navigation.setOptions({ orientation: 'all' })
    // Runs when visible turns false and also on unmount, so leaving while in full screen doesn't
    // keep the screen rotatable.
    return () => navigation.setOptions({ orientation: 'portrait' })
  }, [visible, navigation])

  return (
    <Modal
      visible={visible}
      animationType="fade"
      supportedOrientations={['portrait', 'landscape']}
      onRequestClose={onClose}
    >
      <View style={[styles.screen, { paddingBottom: bottom }]}>
        {children}
        <Touch
          aria-label={t('关闭')}
          hitSlop={10}
          onPress={onClose}
          style={[styles.close, { top: top + 6, marginEnd: right + 12 }]}
        >
          <PGlyph name="close" size={20} />
        </Touch>
      </View>
    </Modal>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#000' },
  close: {
    position: 'absolute',
    end: 0,
    padding: 9,
    borderRadius: 19,
    backgroundColor: 'rgba(60,60,60,0.7)',
  },
})
