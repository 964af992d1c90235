/*
 * Sums up a trader's results in one card: profit on top, then daily bars, a grid of four figures,
 * the spread of returns and the best tokens. The card keeps no state and loads nothing; it splits
 * `stats` among its child components. Missing lists become empty arrays, so the children need not
 * handle undefined.
 */
import { StyleSheet, View } from 'react-native'
import type { TraderStats } from '../../../api/social'
import { percentOf, signedPercent, signedUsd } from '../../../format/figures'
import { useT } from '../../../i18n/i18n'
import { Text } from '../../../ui/Text'
import { S, theme } from '../../../ui/theme'
import { Gain } from '../../kit/Gain'
import { SmartTagPill } from '../../kit/SmartTagPill'
import { DailyBars } from './DailyBars'
import { ReturnSpread } from './ReturnSpread'
import { TopTokens } from './TopTokens'

type Props = {
  /**
   * The card draws these figures without looking at `stats.source`; that check is in
   * `isBinanceStats`.
   */
  stats: TraderStats
  /** Makes the best tokens tappable. */
  onToken?: (tokenKey?: string, symbol?: string) => void
}

/** How a trader did in the last 30 days. */
export function TraderStatsCard({ stats, onToken }: Props) {
  const t = useT()
  // These can be missing. The two counts fall back to "--" with `??`, so a real count of 0 still
  // shows as 0.
  const { realizedPnl, realizedPnlPct, winRate, txCount, tokenCount } = stats

  // `ReturnSpread` is left out when there is no distribution, as it has no empty default here.
  // `onToken` goes to `TopTokens` unchanged, and leaving it out makes the token rows inert.
  return (
    <View style={[S.card, styles.card]}>
      <View style={styles.head}>
        <Text role="heading" style={styles.title}>
          {t('近 30 天战绩')}
        </Text>
        <SmartTagPill tag={stats.tag} />
      </View>
      <View>
        <Gain text={signedUsd(realizedPnl)} style={styles.large} />
        <Text style={styles.caption}>{t('已实现盈亏')}</Text>
      </View>
      <DailyBars days={stats.dailyPnl ?? []} />
      <View style={styles.grid}>
        <Figure caption={t('收益率')} value={signedPercent(realizedPnlPct, 1)} />
        <Figure caption={t('胜率')} value={percentOf(winRate, 0)} />
        <Figure caption={t('交易笔数')} value={txCount ?? '--'} />
        <Figure caption={t('交易币种')} value={tokenCount ?? '--'} />
      </View>
      {stats.tokenDistribution && <ReturnSpread counts={stats.tokenDistribution} />}
      <TopTokens tokens={stats.topEarningTokens ?? []} onToken={onToken} />
    </View>
  )
}

/**
 * One cell of the grid. Its style is half the card wide, so four cells make two rows. `Gain` takes
 * text, hence the conversion of counts with `String`.
 */
function Figure({ caption, value }: { caption: string; value: string | number }) {
  return (
    <View style={styles.cell}>
      <Text style={styles.caption}>{caption}</Text>
      <Gain text={String(value)} style={styles.figure} />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { alignSelf: 'stretch', gap: 16 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  title: { ...S.heading, flexShrink: 1 },
  large: { fontSize: 26, fontWeight: '800' },
  caption: { fontSize: 12, color: theme.color.muted },
  grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: 12 },
  cell: { width: '50%', gap: 2 },
  figure: { fontSize: 16, fontWeight: '700', color: theme.color.text },
})
