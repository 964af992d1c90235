/*
 * Draws a number in a small pill, and caps it to keep the pill narrow.
 */
import { StyleSheet } from 'react-native'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'

/** A red badge; nothing when there is nothing to count. */
export function CountBadge({ count }: { count: number }) {
  const styles = useThemedStyles(makeStyles)
  // Negative counts are hidden like 0. 99 is shown as it is, and 100 becomes "99+".
  if (count <= 0) return null
  return (
    <Text allowFontScaling={false} style={styles.badge}>
      {count > 99 ? '99+' : count}
    </Text>
  )
}

/**
 * The radius is half of 18, the height and least width.
 */
const makeStyles = (color: Palette) =>
  StyleSheet.create({
    badge: {
      minWidth: 18,
      paddingHorizontal: 5,
      borderRadius: 9,
      overflow: 'hidden',
      textAlign: 'center',
      fontSize: 11,
      lineHeight: 18,
      fontWeight: '700',
      color: color.onPrimary,
      backgroundColor: color.red,
    },
  })
