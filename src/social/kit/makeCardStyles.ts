import { StyleSheet } from 'react-native'
import type { Palette } from '../../ui/theme'

/** What the full cards of posts and signals share. */
export const makeCardStyles = (color: Palette) =>
  StyleSheet.create({
    card: {
      paddingHorizontal: 16,
      paddingVertical: 14,
      gap: 10,
      backgroundColor: color.surface,
      borderBottomWidth: 1,
      borderBottomColor: color.border,
    },
    text: { fontSize: 15, lineHeight: 23, color: color.text },
    headEnd: { flexDirection: 'row', gap: 14 },
  })
