/*
 * Shows a trader's results as a card with profit, daily bars, key figures, a spread of returns and
 * the best tokens. `TraderStatsCard` checks the source once and hands each part its own slice of
 * `stats`. The parts cope with empty data themselves: bars, spread and token list each return null
 * when they have too little to show. Token rows also need the trader's chain and category, because
 * their links are built from them.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { RadarTrader, TraderStats } from '../../../api/social'
import { TokenLogo } from '../../../chains/logos/TokenLogo'
import { formatPercent, formatSignedPercent, signedUsd } from '../../../format/figures'
import { useT } from '../../../i18n/i18n'
import { Heading, OneLine, Text } from '../../../ui/Text'
import { color, inRow, S } from '../../../ui/theme'
import { Gain } from '../../kit/Gain'
import { SmartTagPill } from '../../kit/marks'
import { cleanSym } from '../../kit/tokenTexts'
import { useTokenLink } from '../../kit/useTokenLink'

/** The trader's results of the last 30 days. Hidden if the data comes from an unknown source. */
export function TraderStatsCard({ trader }: { trader?: RadarTrader }) {
  const t = useT()
  const { stats } = trader ?? {}
  // Also catches a missing trader and missing stats, since `undefined` is not equal to the name
  // either. Below this line `stats` is known to exist.
  if (stats?.source !== 'binance') return null
  const { realizedPnl, realizedPnlPct, winRate, txCount, tokenCount } = stats
  // `tokens` comes after the spread of `trader`, so it wins over a field of that name. The spread
  // supplies `chain` and `category`. An empty object for the distribution makes all four counts 0,
  // which hides `ReturnSpread`.
  return (
    <View style={[S.card, styles.card]}>
      <View style={styles.head}>
        <Heading style={styles.title}>{t('近 30 天战绩')}</Heading>
        <SmartTagPill tag={stats.tag} />
      </View>
      <View>
        <Gain text={signedUsd(realizedPnl)} style={styles.large} />
        <Text style={S.small}>{t('已实现盈亏')}</Text>
      </View>
      <DailyBars days={stats.dailyPnl ?? []} />
      <View style={styles.grid}>
        <Figure caption={t('收益率')} value={formatSignedPercent(realizedPnlPct, 1)} />
        <Figure caption={t('胜率')} value={formatPercent(winRate, 0)} />
        <Figure caption={t('交易笔数')} value={txCount ?? '--'} />
        <Figure caption={t('交易币种')} value={tokenCount ?? '--'} />
      </View>
      <ReturnSpread counts={stats.tokenDistribution ?? {}} />
      <TopTokens {...trader} tokens={stats.topEarningTokens ?? []} />
    </View>
  )
}

/**
 * Half a row wide through `styles.cell`. Numbers are made into text because `Gain` is given a
 * string.
 */
const Figure = ({ caption, value }: { caption: string; value: string | number }) => (
  <View style={styles.cell}>
    <Text style={S.small}>{caption}</Text>
    <Gain text={String(value)} style={styles.figure} />
  </View>
)

/**
 * Distance from the middle line to either edge of the chart, which is 72 high in total.
 */
const HALF_HEIGHT = 36
/**
 * Stays below `HALF_HEIGHT`, so even the largest bar ends 2 short of the edge.
 */
const MAX_BAR_HEIGHT = 34
/**
 * Keeps days with a tiny or zero result visible.
 */
const MIN_BAR_HEIGHT = 2

/** A bar chart with profits above the line and losses below it. Hidden for a single day. */
function DailyBars({ days }: { days: NonNullable<TraderStats['dailyPnl']> }) {
  // Drops days without a figure but keeps those with 0. A dropped day leaves no gap, so
  // neighbouring bars need not be consecutive days.
  const knownDays = days.flatMap(({ dt, pnl }) => (pnl == null ? [] : { dt, pnl }))
  if (knownDays.length < 2) return null
  // The scale comes from the largest gain or loss by size. The 1 prevents a division by zero when
  // each day is 0, and it also keeps results below 1 from filling the chart: 0.5 alone reaches 17
  // of 34.
  const largest = Math.max(1, ...knownDays.map(({ pnl }) => Math.abs(pnl)))
  return (
    <View style={{ flexDirection: 'row', gap: 2 }}>
      {knownDays.map(({ dt, pnl }) => {
        // A loss is pinned by its top edge to the middle line and grows down; a gain is pinned by
        // its bottom edge and grows up. Zero counts as a gain here and gets a green bar.
        const [edge, ink] = pnl < 0 ? ['top', color.red] : ['bottom', color.green]
        // With results of 100 and -50 the largest is 100, so the bars are 34 and 17 high. A result
        // of 1 would give 0.34 and is raised to 2.
        const height = Math.max(MIN_BAR_HEIGHT, (Math.abs(pnl) / largest) * MAX_BAR_HEIGHT)
        return (
          <View key={dt} style={{ flex: 1, height: 2 * HALF_HEIGHT }}>
            <View style={[styles.day, { [edge]: HALF_HEIGHT, height, backgroundColor: ink }]} />
          </View>
        )
      })}
    </View>
  )
}

/** The distribution of the results by token. */
function ReturnSpread({ counts }: { counts: NonNullable<TraderStats['tokenDistribution']> }) {
  const t = useT()
  const { green, red } = color
  // Ordered from best to worst, which is the order of both the bar and the legend. The two middle
  // ranges append "88" as an alpha value for a paler shade, so `green` and `red` must be six-digit
  // hex colours.
  const ranges = [
    { label: '>500%', count: counts.gt500Cnt ?? 0, ink: green },
    { label: '0~500%', count: counts.between0And500Cnt ?? 0, ink: `${green}88` },
    { label: '-50~0%', count: counts.between0AndNegative50Cnt ?? 0, ink: `${red}88` },
    { label: '<-50%', count: counts.ltNegative50Cnt ?? 0, ink: red },
  ]
  // With no tokens in any range each part would have zero width, leaving an empty bar above a
  // legend of zeros.
  if (ranges.every(({ count }) => count === 0)) return null
  // `flexGrow` turns the counts into widths without working out percentages. Counts of 2, 5, 3 and
  // 0 fill 20%, 50%, 30% and none of the bar, while the legend still names the empty range.
  return (
    <View style={{ gap: 6 }}>
      <Text style={S.small}>{t('收益分布')}</Text>
      <View style={styles.spread}>
        {ranges.map(({ label, count, ink }) => (
          <View key={label} style={{ flexGrow: count, backgroundColor: ink }} />
        ))}
      </View>
      <View style={styles.legend}>
        {ranges.map(({ label, count }) => (
          <Text key={label} style={[S.small, { fontSize: 11 }]}>{`${label} ${count}`}</Text>
        ))}
      </View>
    </View>
  )
}

/**
 * The link needs these two fields of the trader along with the token's own.
 */
type TokensProps = Pick<RadarTrader, 'chain' | 'category'> & {
  tokens: NonNullable<TraderStats['topEarningTokens']>
}

function TopTokens({ tokens, chain, category }: TokensProps) {
  const t = useT()
  const linkTo = useTokenLink()
  // Comes after both hooks, so they run whether or not there are tokens.
  if (tokens.length === 0) return null
  // `linkTo` is called during render and its result becomes the press handler. `profitRate` is a
  // fraction and is multiplied by 100 first, so 1.5 is formatted as 150. When it is missing, the
  // column keeps its minimum width and the profits stay aligned.
  return (
    <View>
      <Text style={[S.small, { marginBottom: 4 }]}>{t('最赚钱的币')}</Text>
      {tokens.map(({ tokenKey, symbol, logoUrl, realizedPnl, profitRate }) => (
        <Pressable
          key={tokenKey ?? symbol}
          role="link"
          onPress={linkTo({ tokenKey, symbol, chain, hint: category })}
          style={styles.token}
        >
          <TokenLogo uri={logoUrl} symbol={cleanSym(symbol)} size={22} />
          <OneLine style={styles.symbol}>{cleanSym(symbol)}</OneLine>
          <Gain text={signedUsd(realizedPnl)} style={styles.earned} />
          <View style={styles.rate}>
            {profitRate != null && (
              <Text style={S.small}>{formatSignedPercent(profitRate * 100, 0)}</Text>
            )}
          </View>
        </Pressable>
      ))}
    </View>
  )
}

/**
 * `day` is absolutely positioned and stretched from start to end, so a bar takes the width of its
 * column and the inline `top` or `bottom` sets where it begins. `spread` hides overflow so that
 * its rounded corners also clip the coloured parts.
 */
const styles = StyleSheet.create({
  card: { alignSelf: 'stretch', gap: 16 },
  head: { ...inRow, gap: 8 },
  title: { ...S.heading, flexShrink: 1 },
  large: { fontSize: 26, fontWeight: '800' },
  day: { position: 'absolute', start: 0, end: 0, borderRadius: 1 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 12 },
  cell: { width: '50%', gap: 2 },
  figure: { fontSize: 16, fontWeight: '700' },
  spread: { flexDirection: 'row', height: 8, borderRadius: 4, overflow: 'hidden' },
  legend: { flexDirection: 'row', justifyContent: 'space-between' },
  token: { ...inRow, gap: 8, paddingVertical: 7 },
  symbol: { flex: 1, fontSize: 14, fontWeight: '700' },
  earned: { fontSize: 13, fontWeight: '700' },
  rate: { minWidth: 56, alignItems: 'flex-end' },
})
