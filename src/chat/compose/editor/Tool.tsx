import { Pressable, StyleSheet } from 'react-native'
import { Text } from '../../../ui/Text'

type Props = { label: string; glyph: string; active?: boolean; onPress: () => void }

export function Tool({ label, glyph, active, onPress }: Props) {
  const ink = { color: active ? '#0A84FF' : '#fff' }
  return (
    <Pressable role="button" aria-label={label} onPress={onPress} style={styles.tool}>
      <Text allowFontScaling={false} style={[styles.glyph, ink]}>
        {glyph}
      </Text>
      <Text numberOfLines={1} style={[styles.label, ink]}>
        {label}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  tool: { flex: 1, alignItems: 'center', gap: 4 },
  glyph: { fontSize: 22, lineHeight: 28 },
  label: { fontSize: 12 },
})
