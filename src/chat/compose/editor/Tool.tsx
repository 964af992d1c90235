/*
 * Shows a toolbar button with a glyph above its label, both blue while active and white otherwise.
 */
import { StyleSheet } from 'react-native'
import { OneLine, Text } from '../../../ui/Text'
import { Touch } from '../../../ui/Touch'

/**
 * The label is displayed as given and also serves as the accessible name, so the caller must
 * translate it.
 */
type Props = { label: string; glyph: string; active?: boolean; onPress: () => void }

export function Tool({ label, glyph, active, onPress }: Props) {
  const ink = { color: active ? '#0A84FF' : '#fff' }
  return (
    <Touch aria-label={label} onPress={onPress} style={styles.tool}>
      <Text allowFontScaling={false} style={[styles.glyph, ink]}>
        {glyph}
      </Text>
      <OneLine style={[styles.label, ink]}>{label}</OneLine>
    </Touch>
  )
}

const styles = StyleSheet.create({
  tool: { flex: 1, alignItems: 'center', gap: 4 },
  glyph: { fontSize: 22, lineHeight: 28 },
  label: { fontSize: 12 },
})
