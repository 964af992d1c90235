import { StyleSheet } from 'react-native'
import type { Palette } from '../../ui/theme'

/** The frame that the rows of the feed share. */
export const makeFeedRowStyles = (color: Palette) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      gap: 10,
      paddingHorizontal: 16,
      paddingVertical: 12,
      backgroundColor: color.surface,
      borderBottomWidth: 1,
      borderBottomColor: color.border,
    },
    column: { flex: 1, gap: 6 },
    text: { fontSize: 14, lineHeight: 21, color: color.text },
  })
