/*
 * Draws a stacked bar and a legend from four token counts, grouped by return.
 */
import { StyleSheet, View } from 'react-native'
import type { TraderStats } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { Text } from '../../../ui/Text'
import { theme } from '../../../ui/theme'

type Props = { counts: NonNullable<TraderStats['tokenDistribution']> }

/** How many of the traded tokens brought how much. */
export function ReturnSpread({ counts }: Props) {
  const t = useT()
  // The order, from best to worst, is that of both the bar and the legend. The suffix 88 is a hex
  // alpha of about 53%, which sets the milder ranges apart from the extreme ones.
  const ranges = [
    { label: '>500%', count: counts.gt500Cnt ?? 0, ink: theme.color.green },
    { label: '0~500%', count: counts.between0And500Cnt ?? 0, ink: `${theme.color.green}88` },
    { label: '-50~0%', count: counts.between0AndNegative50Cnt ?? 0, ink: `${theme.color.red}88` },
    { label: '<-50%', count: counts.ltNegative50Cnt ?? 0, ink: theme.color.red },
  ]
  // If nothing was counted, no segment would have a width.
  if (ranges.every(({ count }) => count === 0)) return null
  const small = { fontSize: 11, color: theme.color.muted }

  // Widths follow from flexGrow without a total: counts of 1, 3, 4 and 2 fill 10, 30, 40 and 20%
  // of the bar. A count of 0 has no segment to see but keeps its legend entry.
  return (
    <View style={{ gap: 6 }}>
      <Text style={{ fontSize: 12, color: theme.color.muted }}>{t('收益分布')}</Text>
      <View style={styles.bar}>
        {ranges.map(({ label, count, ink }) => (
          <View key={label} style={{ flexGrow: count, backgroundColor: ink }} />
        ))}
      </View>
      <View style={styles.legend}>
        {ranges.map(({ label, count }) => (
          <Text key={label} style={small}>{`${label} ${count}`}</Text>
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', height: 8, borderRadius: 4, overflow: 'hidden' },
  legend: { flexDirection: 'row', justifyContent: 'space-between' },
})
