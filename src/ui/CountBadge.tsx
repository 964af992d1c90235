/*
 * Shows a count in a pill of fixed height, shortened from 100 on.
 */
import { StyleSheet } from 'react-native'
import { Text } from './Text'
import { color } from './theme'

/** A red badge with a number. Hidden for 0. */
export function CountBadge({ count }: { count: number }) {
  if (count <= 0) return null
  return (
    <Text allowFontScaling={false} style={styles.badge}>
      {count > 99 ? '99+' : count}
    </Text>
  )
}

/**
 * A radius of half the line height rounds the ends, and the equal minimum width makes one digit a
 * circle.
 */
const styles = StyleSheet.create({
  badge: {
    minWidth: 18,
    paddingHorizontal: 5,
    borderRadius: 9,
    overflow: 'hidden',
    textAlign: 'center',
    fontSize: 11,
    lineHeight: 18,
    fontWeight: '700',
    color: '#fff',
    backgroundColor: color.redInk,
  },
})
