/*
 * Adds up the sizes on both sides of the order book and shows the split as two percentages and a
 * two-coloured bar.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import type { PerpDepth, PerpLevel } from '../exchange/records'

/**
 * The default covers a depth that is still null, whose levels arrive as undefined.
 */
const total = (levels: PerpLevel[] = []) => levels.reduce((sum, { sz }) => sum + sz, 0)

/** Whether more is bid or asked in the whole order book. */
export function StrengthBar({ depth }: { depth: PerpDepth | null }) {
  const t = useT()
  const bids = total(depth?.bids)
  const all = bids + total(depth?.asks)
  // Bids of 30 against asks of 10 give 75. An empty book gives 50, which avoids dividing by 0. The
  // other side is shown as 100 minus this, so rounding can't make the two miss 100.
  const long = all > 0 ? Math.round((bids / all) * 100) : 50

  return (
    <View style={styles.row}>
      <Text style={[styles.share, { color: tc.buy }]}>{`${t('多')} ${long}%`}</Text>
      <View style={styles.track}>
        <View style={{ flex: long, backgroundColor: tc.buy }} />
        <View style={{ flex: 100 - long, backgroundColor: tc.sell }} />
      </View>
      <Text style={[styles.share, { color: tc.sell }]}>{`${100 - long}% ${t('空')}`}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 10 },
  share: { fontSize: 12, fontWeight: '700', fontVariant: ['tabular-nums'] },
  track: { flex: 1, flexDirection: 'row', height: 6, borderRadius: 3, overflow: 'hidden' },
})
