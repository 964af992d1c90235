/*
 * Draws a label and its value in two layouts, stacked in `Stat` and side by side in `KV`. Both
 * take the same basic props, fall back to the normal text colour and share the `value` style, so a
 * change to that style affects both.
 */
import { StyleSheet, View } from 'react-native'
import { OneLine, Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'

type Props = { label: string; value: string; color?: string }

type StatProps = Props & {
  big?: boolean
  /** Uses the width of the text instead of an equal share. */
  isCompact?: boolean
}

/** A label with its value below. */
export function Stat({ label, value, color, big, isCompact }: StatProps) {
  // Later styles win: `slim` brings the weight of a big value back to 600 but leaves its size at
  // 16. A big compact column does not shrink, so its smaller compact neighbours give up width
  // first.
  return (
    <View
      style={[styles.column, isCompact && styles.fitting, isCompact && big && { flexShrink: 0 }]}
    >
      <Text numberOfLines={2} style={styles.small}>
        {label}
      </Text>
      <OneLine
        fit={0.6}
        style={[
          styles.value,
          big && styles.big,
          isCompact && styles.slim,
          { color: color ?? tc.text },
        ]}
      >
        {value}
      </OneLine>
    </View>
  )
}

/** A label and a value in one line. `isLong` reserves two lines, so that a growing value moves nothing. */
export function KV({ label, value, color, isLong }: Props & { isLong?: boolean }) {
  // Without `isLong`, a value that does not fit beside its label wraps below it, and the automatic
  // start margin keeps it at the end.
  return (
    <View style={[styles.line, isLong && styles.twoLines]}>
      <Text maxFontSizeMultiplier={1.2} style={styles.key}>
        {label}
      </Text>
      <OneLine
        fit={0.7}
        maxFontSizeMultiplier={1.2}
        style={[styles.value, styles.end, { color: color ?? tc.text }]}
      >
        {value}
      </OneLine>
    </View>
  )
}

const styles = StyleSheet.create({
  column: { flex: 1, justifyContent: 'space-between', gap: 3 },
  fitting: { flexGrow: 1, flexShrink: 1, flexBasis: 'auto', minWidth: 42 },
  small: { fontSize: 11, color: tc.sub },
  value: { fontSize: 13, fontWeight: '600', fontVariant: ['tabular-nums'] },
  big: { fontSize: 16, fontWeight: '800' },
  slim: { fontWeight: '600' },
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    columnGap: 10,
    paddingVertical: 5,
  },
  twoLines: { flexDirection: 'column', flexWrap: 'nowrap' },
  key: { fontSize: 13, color: tc.sub },
  end: { flexShrink: 1, marginStart: 'auto' },
})
