/*
 * Shows a string as a heading, with fixed space above and below.
 */
import { StyleSheet } from 'react-native'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'

export function Heading({ children }: { children: string }) {
  return (
    <Text role="heading" style={styles.heading}>
      {children}
    </Text>
  )
}

/**
 * The margins come last, so they override the theme's.
 */
const styles = StyleSheet.create({
  heading: { ...S.heading, marginTop: 22, marginBottom: 10 },
})
