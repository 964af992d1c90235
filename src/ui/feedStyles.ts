/*
 * Builds one stylesheet from a palette, so that colours follow the active theme; only the backdrop
 * behind modals has a fixed colour. Components get the styles or the bare palette through the
 * hooks at the end. The ghost button style changes nothing but the background, so it must come
 * after `btn` in a style array.
 */
import { StyleSheet } from 'react-native'
import { type Palette, useActivePalette, useThemedStyles } from './theme'

/** The small style kit of the chat, feed and market screens. */
export const makeFS = (palette: Palette) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: palette.bg },
    card: { backgroundColor: palette.surface, borderRadius: 12, padding: 16, marginBottom: 12 },
    empty: {
      flex: 1,
      alignItems: 'center',
      justifyContent: 'center',
      paddingVertical: 40,
      paddingHorizontal: 16,
    },
    emptyText: { color: palette.muted, fontSize: 13, textAlign: 'center' },
    btn: {
      width: '100%',
      paddingVertical: 13,
      paddingHorizontal: 16,
      borderRadius: 12,
      backgroundColor: palette.primary,
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'center',
      gap: 6,
    },
    btnText: { color: palette.onPrimary, fontWeight: '700', fontSize: 15 },
    btnGhost: { backgroundColor: palette.surface2 },
    btnGhostText: { color: palette.text, fontWeight: '700', fontSize: 15 },
    modalBg: {
      ...StyleSheet.absoluteFill,
      backgroundColor: 'rgba(0,0,0,0.62)',
      zIndex: 90,
      alignItems: 'center',
      justifyContent: 'center',
    },
  })

export const useFS = () => useThemedStyles(makeFS)

/**
 * The wrapper object is new at each call, so list `color` in hook dependencies, not the whole
 * result.
 */
export const useTheme = () => ({ color: useActivePalette() })
