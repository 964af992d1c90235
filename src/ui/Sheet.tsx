import type { ReactNode } from 'react'
import {
  Animated,
  Pressable,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { Modal } from '../platform/Modal'
import { CloseButton } from './CloseButton'
import { SlowNote } from './SlowNote'
import { Heading, OneLine, Text } from './Text'
import { inRow } from './theme'
import { TR, tc } from './tradePalette'
import { useSlideIn } from './useSlideIn'
import { type ButtonTone, GradientButton } from './walletKit'

/** On screens with less height, the sheet uses almost all of it. */
const SMALL = 600

type Props = {
  visible: boolean
  /** Called when the user wants to close the sheet. Set `visible` to false to close it. */
  onClose: () => void
  /** If true, tapping beside the sheet does not call `onClose`. */
  keepOpen?: boolean
  title: string
  /** A line below the title, such as the name of the site. */
  subtitle?: string
  /** Displayed before the title. */
  logo?: ReactNode
  /** A short label beside the title, such as the network. */
  contextLabel?: string
  children?: ReactNode
  scroll?: boolean
  /** Always visible above the button, even if the content scrolls. */
  foot?: ReactNode
  /** Label of the button at the bottom. Without a label, there is no button. */
  cta?: string
  onCta?: () => void
  ctaDisabled?: boolean
  ctaLoading?: boolean
  ctaTone?: ButtonTone
}

export function Sheet({
  visible,
  onClose,
  keepOpen,
  title,
  subtitle,
  logo,
  contextLabel,
  children,
  scroll = false,
  foot,
  cta,
  onCta,
  ctaDisabled,
  ctaLoading,
  ctaTone,
}: Props) {
  const { bottom } = useSafeAreaInsets()
  const { height } = useWindowDimensions()
  const slide = useSlideIn(visible)

  return (
    <Modal
      visible={visible}
      transparent
      animationType="fade"
      onRequestClose={onClose}
      style={styles.layer}
    >
      <Pressable tabIndex={-1} onPress={keepOpen ? undefined : onClose} style={styles.backdrop} />
      <Animated.View
        style={[
          styles.panel,
          { backgroundColor: tc.sheetBg, maxHeight: height * (height < SMALL ? 0.95 : 0.88) },
          slide,
        ]}
      >
        <View style={[styles.grab, { backgroundColor: tc.grab }]} />

        <View style={styles.titleRow}>
          {logo}
          <View style={{ flex: 1, gap: 2 }}>
            <Heading
              numberOfLines={3}
              adjustsFontSizeToFit
              minimumFontScale={0.8}
              style={[subtitle ? styles.smallTitle : styles.title, { color: tc.text }]}
            >
              {title}
            </Heading>
            {!!subtitle && <Text style={{ fontSize: 13, color: tc.sub }}>{subtitle}</Text>}
          </View>
          <View style={styles.titleEnd}>
            {!!contextLabel && (
              <View style={[styles.pill, { backgroundColor: tc.chipBg }]}>
                <OneLine style={styles.pillText}>{contextLabel}</OneLine>
              </View>
            )}
            <CloseButton onPress={onClose} />
          </View>
        </View>

        {scroll ? (
          <ScrollView
            style={styles.body}
            showsVerticalScrollIndicator={false}
            keyboardShouldPersistTaps="handled"
          >
            {children}
          </ScrollView>
        ) : (
          <View style={styles.body}>{children}</View>
        )}

        <View style={{ paddingBottom: bottom, minHeight: bottom + 12 }}>
          {foot}
          {ctaLoading && <SlowNote />}
          {!!cta && (
            <GradientButton
              label={cta}
              onPress={onCta}
              disabled={ctaDisabled}
              loading={ctaLoading}
              tone={ctaTone}
              style={styles.cta}
            />
          )}
        </View>
      </Animated.View>
    </Modal>
  )
}

const styles = StyleSheet.create({
  layer: { justifyContent: 'flex-end' },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(8,16,32,0.45)' },
  panel: {
    borderTopLeftRadius: TR.radius.sheet,
    borderTopRightRadius: TR.radius.sheet,
    paddingHorizontal: 20,
    paddingTop: 10,
    paddingBottom: 6,
  },
  grab: { width: 40, height: 5, borderRadius: 3, alignSelf: 'center', marginBottom: 14 },
  titleRow: { ...inRow, justifyContent: 'space-between', gap: 10, marginBottom: 14 },
  title: { fontSize: 21, fontWeight: '800' },
  smallTitle: { fontSize: 17, lineHeight: 22, fontWeight: '800' },
  titleEnd: { ...inRow, gap: 10 },
  pill: { borderRadius: TR.radius.chip, paddingHorizontal: 11, paddingVertical: 5 },
  pillText: { fontSize: 12, fontWeight: '700', color: tc.chipText },
  body: { flexShrink: 1 },
  cta: { marginTop: 14 },
})
