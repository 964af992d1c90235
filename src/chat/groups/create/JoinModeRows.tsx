/*
 * Shows the ways to join a group as a radio group, built from `JOIN_MODES` in its order. It keeps
 * no state: a press reports the key through `onChange`, and the mark moves once the parent passes
 * it back as `value`.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { JoinMode } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { Text } from '../../../ui/Text'
import { color, disc, inRow, S } from '../../../ui/theme'
import { JOIN_MODES } from '../../store/groupRecords'

type Props = { value: JoinMode; onChange: (mode: JoinMode) => void }

export function JoinModeRows({ value, onChange }: Props) {
  const t = useT()
  // The `paid` row is listed but dimmed and disabled, so a press can't choose it. The mark depends
  // on `value` alone, so it would still show there if the parent passed `paid`. The circle is
  // drawn by hand, which is why the role and checked state are given for screen readers.
  return (
    <View role="radiogroup" style={styles.card}>
      {JOIN_MODES.map(({ key, label, description }) => (
        <Pressable
          key={key}
          role="radio"
          aria-label={t(label)}
          aria-checked={key === value}
          disabled={key === 'paid'}
          onPress={() => onChange(key)}
          style={[styles.row, key === 'paid' && styles.dimmed]}
        >
          <View style={[styles.circle, key === value && styles.chosen]}>
            {key === value && <View style={styles.dot} />}
          </View>
          <View style={{ flex: 1, gap: 2 }}>
            <Text style={styles.label}>{t(label)}</Text>
            <Text style={S.small}>{t(description)}</Text>
          </View>
        </Pressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { paddingHorizontal: 16, borderRadius: 14, backgroundColor: color.surface },
  row: { ...inRow, gap: 12, paddingVertical: 11 },
  dimmed: { opacity: 0.45 },
  circle: { ...disc(20), borderWidth: 1.5, borderColor: color.faint },
  chosen: { borderColor: color.primary },
  dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: color.primary },
  label: { fontSize: 15, fontWeight: '600', color: color.text },
})
