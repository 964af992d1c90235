/*
 * Draws the order book as two fixed-height halves around the mark price, and a bar that weighs
 * bids against asks. Levels are sorted and cut on each render, then turned into plain strings and
 * numbers so that the memoized rows can compare their props. Pressing a row reports its raw price,
 * not the formatted text. The bar is separate and counts the full depth it is given, not just the
 * visible rows.
 */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { formatFixed } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import type { PerpDepth, PerpLevel } from '../exchange/records'
import { priceText } from './priceText'

/**
 * Rows per side. It also sets the height of each half, 11 × 19 = 209, so the layout holds still
 * when a side has fewer levels.
 */
const ROWS = 11

type Props = {
  symbol: string
  depth: PerpDepth | null
  markPx?: number
  /** The exchange sends no updates, so the prices may be outdated. */
  isOld: boolean
  onPickPrice: (price: number) => void
}

/**
 * Sorts a copy, because sort works in place and the array belongs to the caller. Direction 1 puts
 * the lowest price first, for asks; -1 puts the highest first, for bids.
 */
const best = (levels: PerpLevel[] = [], direction: 1 | -1) =>
  [...levels].sort((a, b) => direction * (a.px - b.px)).slice(0, ROWS)

/** The best bids and asks around the mark price. */
export function OrderBook({ symbol, depth, markPx, isOld, onPickPrice }: Props) {
  const t = useT()
  // A callback with a new identity on each render would defeat the memoized rows.
  const { pick } = useStableCallbacks({ pick: onPickPrice })
  // Reversed after the cut, so the cheapest ask stands last, right above the mark price: 101, 102,
  // 103 are drawn as 103, 102, 101.
  const asks = best(depth?.asks, 1).reverse()
  const bids = best(depth?.bids, -1)
  // Both sides share this scale, so their bars can be compared. The tiny floor prevents a division
  // by zero when the book is empty or all sizes are zero.
  const largest = Math.max(1e-9, ...[...asks, ...bids].map(({ sz }) => sz))

  // A size of 2 against a largest of 8 gives a bar of 25 percent. Sizes get three decimals while
  // the largest is below 1000, and none from there on. The price is the key, so it has to be
  // unique within a side.
  const rows = (levels: PerpLevel[], isAsk: boolean) =>
    levels.length ? (
      levels.map(({ px, sz }) => (
        <Level
          key={px}
          px={px}
          price={priceText(symbol, px)}
          size={formatFixed(sz || 0, largest < 1000 ? 3 : 0)}
          percent={Math.min(100, Math.round((sz / largest) * 100))}
          isAsk={isAsk}
          onPick={pick}
        />
      ))
    ) : (
      <Text style={styles.none}>--</Text>
    )

  // Stale prices are dimmed but stay in place, and the mark price gives way to the reconnecting
  // text. The asks are aligned to the bottom, so a short list still touches the mark price.
  return (
    <View testID="perp-book" style={isOld && { opacity: 0.4 }}>
      <View style={styles.row}>
        <Text style={styles.head}>{t('价格')}</Text>
        <Text style={styles.head}>{t('数量')}</Text>
      </View>
      <View style={[styles.side, { justifyContent: 'flex-end' }]}>{rows(asks, true)}</View>
      <OneLine
        adjustsFontSizeToFit
        accessibilityLiveRegion="polite"
        style={[styles.mark, { color: tc.text }]}
      >
        {isOld ? `${t('重连中')}…` : priceText(symbol, markPx)}
      </OneLine>
      <View style={styles.side}>{rows(bids, false)}</View>
    </View>
  )
}

type LevelProps = {
  px: number
  price: string
  size: string
  /** The share of the largest quantity. */
  percent: number
  isAsk: boolean
  onPick: (price: number) => void
}

/** Memoized: most rows stay the same when the book updates, about once a second. */
const Level = memo(function Level({ px, price, size, percent, isAsk, onPick }: LevelProps) {
  const tint = isAsk ? tc.sellTint : tc.buyTint
  // The bar is positioned absolutely and drawn first, so it lies behind the two numbers and takes
  // no room in the row.
  return (
    <Touch onPress={() => onPick(px)} style={styles.row}>
      <View style={[styles.bar, { width: `${percent}%`, backgroundColor: tint }]} />
      <Text style={[styles.number, { color: isAsk ? tc.sellOnTint : tc.buyOnTint }]}>{price}</Text>
      <Text style={[styles.number, { color: tc.sub }]}>{size}</Text>
    </Touch>
  )
})

const total = (levels: PerpLevel[] = []) => levels.reduce((sum, { sz }) => sum + sz, 0)

/** Compares all bids with all asks of the order book. */
export function StrengthBar({ depth }: { depth: PerpDepth | null }) {
  const t = useT()
  const bids = total(depth?.bids)
  const all = bids + total(depth?.asks)
  // Bids of 30 against asks of 10 give 75. An empty book counts as balanced at 50, which also
  // avoids dividing by zero. The short share is 100 minus this one, so rounding cannot make the
  // two miss 100.
  const long = all > 0 ? Math.round((bids / all) * 100) : 50

  return (
    <View style={styles.strength}>
      <Text style={[styles.share, { color: tc.buy }]}>{`${t('多')} ${long}%`}</Text>
      <View style={styles.track}>
        <View style={{ flex: long, backgroundColor: tc.buy }} />
        <View style={{ flex: 100 - long, backgroundColor: tc.sell }} />
      </View>
      <Text style={[styles.share, { color: tc.sell }]}>{`${100 - long}% ${t('空')}`}</Text>
    </View>
  )
}

/**
 * The 19 in side and the height of row belong together; change both, or the rows no longer fill
 * their half exactly.
 */
const styles = StyleSheet.create({
  side: { height: ROWS * 19 },
  row: { ...inRow, height: 19, justifyContent: 'space-between' },
  bar: { position: 'absolute', end: 0, top: 0, bottom: 0 },
  number: { fontSize: 12, fontVariant: ['tabular-nums'] },
  none: { margin: 'auto', color: tc.sub },
  head: { fontSize: 11, color: tc.sub },
  mark: { fontSize: 16, fontWeight: '700', paddingVertical: 5, fontVariant: ['tabular-nums'] },
  strength: { ...inRow, gap: 10 },
  share: { fontSize: 12, fontWeight: '700', fontVariant: ['tabular-nums'] },
  track: { flex: 1, flexDirection: 'row', height: 6, borderRadius: 3, overflow: 'hidden' },
})
