/*
 * Draws a token's price chart with its interval and mode pickers, and below it a grid of market
 * figures. The picked interval goes to `useCandles`, whose candles and load state decide between
 * the chart, an empty note and a retry view. The page's kind selects which figures follow.
 * Formatting happens before the grid, which only translates labels and places cells.
 */
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { RadarPerpStats } from '../../api/social'
import {
  fmtCompactUsd,
  fmtPrice,
  formatNumber,
  formatSignedPercent,
  marketPrice,
} from '../../format/figures'
import { isChinese, useI18n, useT } from '../../i18n/i18n'
import { LoadState } from '../../ui/EmptyState'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, color, ff, gainColor, S, theme } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import type { ChartColors, ChartMode } from './chart/drawChart'
import { KlineChart } from './chart/KlineChart'
import { type Interval, intervalsOf, useCandles } from './useCandles'
import type { TokenPage } from './useTokenPage'

/**
 * Shared by the chart and its placeholder, so the figures below don't jump when candles arrive.
 */
const CHART_HEIGHT = 240
/**
 * `as const` keeps the keys as literals, which lets `setMode` accept them. The labels are source
 * texts for `t`.
 */
const MODES = [
  ['candle', '蜡烛图'],
  ['line', '趋势线'],
] as const

/** The chart with its intervals, and the token's market figures. */
export function Market({ page }: { page: TokenPage }) {
  const t = useT()
  const lang = useI18n((i18n) => i18n.lang)
  const [chosen, setChosen] = useState<Interval>('1D')
  const [mode, setMode] = useState<ChartMode>('candle')
  // `chosen` is what the user picked, while `interval` is what the hook reports for its candles.
  // The chart's `dataKey` uses the latter, so the key follows the data and not the button.
  const { candles, interval, load, retry } = useCandles(page, chosen)
  // Memoized so that the chart receives the same object on renders that change no colours.
  const colors = useMemo<ChartColors>(() => {
    const { bg, muted, border, primary } = color
    const { buy: up, sell: down } = tc
    return { bg, text: muted, grid: border, up, down, line: primary, crosshair: primary }
  }, [tc])

  // Existing candles stay on screen during a load, and the chart is merely told that it is
  // loading. Without candles, a finished load means that there is no data, and every other state
  // goes to `LoadState` with its retry.
  return (
    <>
      <View style={styles.bar}>
        <View style={styles.intervals}>
          {intervalsOf(page.kind).map((key) => (
            <Choice key={key} label={key} active={key === chosen} onPress={() => setChosen(key)} />
          ))}
        </View>
        <View style={styles.modes}>
          {MODES.map(([key, label]) => (
            <Choice key={key} label={t(label)} active={key === mode} onPress={() => setMode(key)} />
          ))}
        </View>
      </View>
      {candles.length > 0 ? (
        <KlineChart
          candles={candles}
          mode={mode}
          height={CHART_HEIGHT}
          colors={colors}
          lang={isChinese(lang) ? 'zh' : 'en'}
          dataKey={`${page.symbol}|${interval}`}
          loading={load.status === 'loading'}
        />
      ) : (
        <View style={styles.noChart}>
          {load.status === 'ready' ? (
            <Text style={S.muted}>{t('暂无行情')}</Text>
          ) : (
            <LoadState load={load} onRetry={retry} />
          )}
        </View>
      )}
      {page.kind === 'onchain' ? <PoolFigures page={page} /> : <CoinFigures page={page} />}
    </>
  )
}

function PoolFigures({ page }: { page: TokenPage }) {
  // A missing count becomes NaN, which is falsy like 0, so both end as '--' below. A count of
  // "1234" becomes 1234 and is formatted.
  const holders = Number(page.security?.raw?.holder_count)
  return (
    <FigureGrid
      columns={4}
      figures={[
        { label: '市值', value: fmtCompactUsd(page.marketCap) },
        { label: '24h成交额', value: fmtCompactUsd(page.volume) },
        { label: '流动性', value: fmtCompactUsd(page.pool?.liquidityUsd) },
        { label: '持有人数', value: holders ? formatNumber(holders, 0) : '--' },
      ]}
    />
  )
}

/**
 * Only undefined gives '--'. A price of 0 is still formatted, unlike the rank below, where 0
 * counts as missing.
 */
const dollars = (price: number | undefined) => (price === undefined ? '--' : `$${fmtPrice(price)}`)

function CoinFigures({ page: { resolved, marketCap, volume } }: { page: TokenPage }) {
  return (
    <FigureGrid
      columns={3}
      figures={[
        { label: '市值', value: fmtCompactUsd(marketCap) },
        { label: '24h成交额', value: fmtCompactUsd(volume) },
        { label: 'FDV', value: fmtCompactUsd(resolved?.fdv) },
        { label: '排名', value: resolved?.rank ? `#${resolved.rank}` : '--' },
        { label: '24h最高', value: dollars(resolved?.high24h) },
        { label: '24h最低', value: dollars(resolved?.low24h) },
      ]}
    />
  )
}

type ChoiceProps = { label: string; active: boolean; onPress: () => void }

/**
 * Shows the label untranslated: intervals are passed as their raw keys, and mode names are
 * translated by the caller. The hit area reaches 8 beyond the top and bottom, because the button
 * itself is low.
 */
function Choice({ label, active, onPress }: ChoiceProps) {
  return (
    <Touch
      aria-selected={active}
      hitSlop={{ top: 8, bottom: 8 }}
      onPress={onPress}
      style={[styles.choice, active && { backgroundColor: tc.chipBg }]}
    >
      <OneLine style={{ fontSize: 12, fontWeight: '700', color: active ? tc.chipText : tc.sub }}>
        {label}
      </OneLine>
    </Touch>
  )
}

/** Figures of a perpetual market. */
export function PerpFigures({ stats }: { stats: RadarPerpStats }) {
  const { funding, openInterestUsd, maxLeverage, markPx, oraclePx, dayNtlVlm } = stats
  // The `&&` passes undefined and 0 through unchanged, so a missing rate doesn't turn into NaN. A
  // funding of 0.0001 becomes 0.01 percent.
  const rate = formatSignedPercent(funding && funding * 100, 4)
  const price = (value: number | undefined) =>
    value === undefined ? '--' : `$${marketPrice(value)}`
  // The funding colour is derived from the formatted text, not from the number. A volume or
  // leverage of 0 is treated as missing: `||` turns the volume into undefined before formatting.
  return (
    <FigureGrid
      columns={3}
      figures={[
        { label: '资金费率', value: rate, color: gainColor(rate) },
        { label: '未平仓量', value: fmtCompactUsd(openInterestUsd) },
        { label: '最大杠杆', value: maxLeverage ? `${maxLeverage}x` : '--' },
        { label: '标记价格', value: price(markPx) },
        { label: '指数价格', value: price(oraclePx) },
        { label: '24h成交额', value: fmtCompactUsd(dayNtlVlm || undefined) },
      ]}
    />
  )
}

/**
 * `value` is final text. Leaving out `color`, or passing undefined, selects the theme's text
 * colour.
 */
type Figure = { label: string; value: string; color?: string }

/** A grid of labels with their values. */
function FigureGrid({ figures, columns }: { figures: readonly Figure[]; columns: number }) {
  const t = useT()
  // Inside the callback `color` is the figure's own colour and hides the imported palette, so the
  // default is read from `theme.color`. Labels serve as keys and must differ within a grid.
  return (
    <View style={styles.grid}>
      {figures.map(({ label, value, color = theme.color.text }) => (
        <View key={label} style={{ width: `${100 / columns}%`, paddingEnd: 8 }}>
          <Text numberOfLines={2} style={styles.label}>
            {t(label)}
          </Text>
          <OneLine adjustsFontSizeToFit style={[styles.value, { color }]}>
            {value}
          </OneLine>
        </View>
      ))}
    </View>
  )
}

/**
 * The bar wraps, so the mode buttons can move below the intervals on a narrow screen.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    marginTop: 16,
    marginBottom: 8,
  },
  intervals: { flexDirection: 'row' },
  modes: { flexDirection: 'row' },
  choice: { flexShrink: 1, borderRadius: 8, paddingHorizontal: 8, paddingVertical: 7 },
  noChart: { ...centred, height: CHART_HEIGHT },
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 14, marginTop: 16 },
  label: { flexGrow: 1, fontSize: 11, lineHeight: 15, color: color.muted },
  value: { marginTop: 2, fontSize: 14, fontFamily: ff.bodySemi },
})
