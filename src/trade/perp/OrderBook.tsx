import { useMemo } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { fixed } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { useTradeColors } from '../../ui/tradePalette'
import type { PerpDepth, PerpLevel } from '../exchange/records'
import { priceText } from './priceText'

const ROWS = 11

type Props = {
  symbol: string
  depth: PerpDepth | null
  markPx?: number
  /** The exchange has fallen silent: nobody should trade on these prices. */
  isOld: boolean
  onPickPrice: (price: number) => void
}

/** The best offers of both sides around the mark price. */
export function OrderBook({ symbol, depth, markPx, isOld, onPickPrice }: Props) {
  const t = useT()
  const tc = useTradeColors()
  const { asks, bids, largest } = useMemo(() => {
    const best = (levels: PerpLevel[] = [], direction: 1 | -1) =>
      [...levels].sort((a, b) => direction * (a.px - b.px)).slice(0, ROWS)
    const asks = best(depth?.asks, 1).reverse()
    const bids = best(depth?.bids, -1)
    return { asks, bids, largest: Math.max(1e-9, ...[...asks, ...bids].map(({ sz }) => sz)) }
  }, [depth])

  const side = (levels: PerpLevel[], color: string, tint: string) => (
    <View style={[styles.side, levels === asks && { justifyContent: 'flex-end' }]}>
      {levels.length ? (
        levels.map(({ px, sz }) => (
          <Pressable key={px} role="button" onPress={() => onPickPrice(px)} style={styles.row}>
            <View
              style={[
                styles.bar,
                { width: `${Math.min(100, (sz / largest) * 100)}%`, backgroundColor: tint },
              ]}
            />
            <Text style={[styles.number, { color }]}>{priceText(symbol, px)}</Text>
            <Text style={[styles.number, { color: tc.sub }]}>
              {fixed(sz || 0, largest < 1000 ? 3 : 0)}
            </Text>
          </Pressable>
        ))
      ) : (
        <Text style={[styles.none, { color: tc.sub }]}>--</Text>
      )}
    </View>
  )

  return (
    <View testID="perp-book" style={isOld && { opacity: 0.4 }}>
      <View style={styles.row}>
        <Text style={[styles.head, { color: tc.sub }]}>{t('价格')}</Text>
        <Text style={[styles.head, { color: tc.sub }]}>{t('数量')}</Text>
      </View>
      {side(asks, tc.sellOnTint, tc.sellTint)}
      <Text
        numberOfLines={1}
        adjustsFontSizeToFit
        accessibilityLiveRegion="polite"
        style={[styles.mark, { color: tc.text }]}
      >
        {isOld ? `${t('重连中')}…` : priceText(symbol, markPx)}
      </Text>
      {side(bids, tc.buyOnTint, tc.buyTint)}
    </View>
  )
}

const styles = StyleSheet.create({
  side: { height: ROWS * 19 },
  row: { height: 19, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  bar: { position: 'absolute', end: 0, top: 0, bottom: 0 },
  number: { fontSize: 12, fontVariant: ['tabular-nums'] },
  none: { margin: 'auto' },
  head: { fontSize: 11 },
  mark: { fontSize: 16, fontWeight: '700', paddingVertical: 5, fontVariant: ['tabular-nums'] },
})
