/*
 * Provides a panel that hangs from the top of the screen over a dimmed backdrop, and the option
 * rows for lists inside it. The caller controls whether the panel is visible and supplies the
 * content below the title.
 */
import type { ComponentProps, ReactNode } from 'react'
import {
  Animated,
  Pressable,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { Modal } from '../../platform/Modal'
import { Icon } from '../../ui/Icon'
import { ItemRow } from '../../ui/ItemRow'
import { Heading } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { useSlideIn } from '../../ui/useSlideIn'

type Props = {
  visible: boolean
  /**
   * Called for a tap on the backdrop and for the system's request to close, such as the Android
   * back button. The panel stays open unless the caller then changes visible.
   */
  onClose: () => void
  title: string
  /** The control at the end of the title row. */
  right: ReactNode
  /**
   * The panel has a fixed height and doesn't scroll, so a long list must bring its own scrolling.
   */
  children: ReactNode
}

/** A tall panel with a long list. It opens at the top, so that the keyboard doesn't cover it. */
export function TopPanel({ visible, onClose, title, right, children }: Props) {
  // Added to the padding, so the title clears the status bar: an inset of 47 gives 61.
  const { top } = useSafeAreaInsets()
  // On a window 800 high the panel takes 704, which leaves 96 of the backdrop to tap below it.
  const { height } = useWindowDimensions()
  const slide = useSlideIn(visible, -320)
  // The backdrop comes first, so the panel lies above it and a tap on the panel doesn't close it.
  // A tabIndex of -1 keeps the backdrop out of the keyboard's tab order.
  return (
    <Modal visible={visible} transparent animationType="fade" onRequestClose={onClose}>
      <Pressable tabIndex={-1} onPress={onClose} style={styles.backdrop} />
      <Animated.View
        style={[
          styles.panel,
          { backgroundColor: tc.sheetBg, height: height * 0.88, paddingTop: top + 14 },
          slide,
        ]}
      >
        <View style={styles.titleRow}>
          <Heading numberOfLines={1} style={styles.title}>
            {title}
          </Heading>
          {right}
        </View>
        {children}
      </Animated.View>
    </Modal>
  )
}

/**
 * Other props reach ItemRow after the defaults, so a style from the caller replaces the whole
 * default style, including the selected background. Children that evaluate to false count as
 * absent, which gives the selected row in NetworkPicker its check mark.
 */
type ChoiceProps = ComponentProps<typeof ItemRow> & { isSelected?: boolean }

/** One option of a list. The selected one has a check mark, unless `children` replace it. */
export const ChoiceRow = ({ isSelected, children, ...row }: ChoiceProps) => (
  <ItemRow
    role="button"
    aria-selected={isSelected}
    style={{ ...choice, backgroundColor: isSelected ? tc.chipBg : undefined }}
    {...row}
  >
    {children ||
      (isSelected && <Icon name="check" size={20} color={tc.btnBlue} strokeWidth={2.5} />)}
  </ItemRow>
)

const choice: ViewStyle = {
  gap: 12,
  minHeight: 58,
  borderRadius: 14,
  paddingHorizontal: 10,
  paddingVertical: 8,
}

/**
 * Only the lower corners are rounded, as the panel touches the top edge. Hiding the overflow clips
 * the content at those corners.
 */
const styles = StyleSheet.create({
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(8,16,32,0.45)' },
  panel: {
    borderBottomLeftRadius: TR.radius.sheet,
    borderBottomRightRadius: TR.radius.sheet,
    overflow: 'hidden',
  },
  titleRow: {
    ...inRow,
    justifyContent: 'space-between',
    gap: 12,
    paddingHorizontal: 20,
    marginBottom: 12,
  },
  title: { flexShrink: 1, fontSize: 21, fontWeight: '800', color: tc.text },
})
