/*
 * Draws a pill with a dot and a chain name, where the color passed in sets both the border and the
 * dot, while the text keeps the theme's color so that it reads the same for each chain.
 */
import { StyleSheet, View } from 'react-native'
import { Text } from '../../../ui/Text'
import { theme } from '../../../ui/theme'

export const ChainBadge = ({ color, name }: { color: string; name: string }) => (
  <View style={[styles.badge, { borderColor: color }]}>
    <View style={[styles.dot, { backgroundColor: color }]} />
    <Text style={styles.name}>{name}</Text>
  </View>
)

const styles = StyleSheet.create({
  badge: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderWidth: 1,
    borderRadius: theme.radius.pill,
  },
  dot: { width: 7, height: 7, borderRadius: 4 },
  name: { fontSize: 12, color: theme.color.text },
})
