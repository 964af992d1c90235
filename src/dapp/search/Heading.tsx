import { StyleSheet } from 'react-native'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'

export function Heading({ children }: { children: string }) {
  return (
    <Text role="heading" style={styles.heading}>
      {children}
    </Text>
  )
}

const styles = StyleSheet.create({
  heading: {
    marginTop: 22,
    marginBottom: 10,
    fontFamily: theme.ff.bold,
    fontSize: 17,
    color: theme.color.text,
  },
})
