/*
 * Three cards with money figures for a profile: the value of the tokens, the user's own realized
 * profit, and the profit of someone else. They hold no data of their own and draw what the loaded
 * profile answer contains. The main concern is to keep a hidden figure apart from a zero, because
 * both can arrive in the same place.
 */
import { StyleSheet, View } from 'react-native'
import type { PnlSummary, ProfileStats, ProfileValuation, SocialProfile } from '../../api/social'
import { formatSignedPercent, signedUsd, usd } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { IconButton } from '../../ui/IconButton'
import { Text } from '../../ui/Text'
import { color, inRow, S } from '../../ui/theme'
import { Gain } from '../kit/Gain'
import { ShareCardModal } from '../kit/ShareCardModal'
import { ValueChart } from './ValueChart'

/** The value of the user's tokens, if it is public. */
export function ValueCard({ valuation }: { valuation: ProfileValuation }) {
  const t = useT()
  // A null or missing total means that the value is not public and hides the whole body, including
  // the token count. A total of 0 is a real value and is shown.
  const { totalValueUsd, valueSeries = [], unrealizedPnlUsd, holdingsCount = 0 } = valuation
  // The chart needs at least two points to draw a line, so a series of one is left out. The
  // unrealized profit disappears separately if it is null, and the token count then stands alone.
  return (
    <View style={S.card}>
      <Text style={styles.title}>{t('资产总值')}</Text>
      {totalValueUsd == null ? (
        <Text style={styles.hidden}>{t('对方未公开资产')}</Text>
      ) : (
        <>
          <Text style={styles.large}>{usd(totalValueUsd)}</Text>
          {valueSeries.length > 1 && <ValueChart series={valueSeries} />}
          <View style={styles.figures}>
            {unrealizedPnlUsd != null && (
              <View>
                <Text style={S.small}>{t('未实现盈亏')}</Text>
                <Gain text={signedUsd(unrealizedPnlUsd)} style={styles.figure} />
              </View>
            )}
            <View>
              <Text style={S.small}>{t('代币数')}</Text>
              <Text style={styles.figure}>{holdingsCount}</Text>
            </View>
          </View>
        </>
      )}
    </View>
  )
}

/** The user's own profit, with a button to share it. */
export function EarnedCard({ profile, pnl }: { profile: SocialProfile; pnl: PnlSummary }) {
  const t = useT()
  // A missing total is shown as zero here, not as hidden, since users see their own figures.
  // ShareCardModal passes its open function to the button, so the card needs no state for the
  // dialog.
  return (
    <View style={S.card}>
      <View style={styles.head}>
        <Text style={styles.title}>{t('已实现盈亏')}</Text>
        <ShareCardModal
          user={profile}
          pnl={pnl}
          button={(open) => <IconButton size={18} icon="share" label={t('分享')} onPress={open} />}
        />
      </View>
      <Gain text={signedUsd(pnl.totalRealizedUsd ?? 0)} style={styles.large} />
    </View>
  )
}

/** The profit of another user, if it is public. */
export function TradingCard({ stats }: { stats: ProfileStats }) {
  const t = useT()
  const { pnlMasked, totalRealizedUsd, holdingsMasked, positionsCount = 0 } = stats
  // Matters only while the dollar amount is masked: a user can hide the sum and still publish the
  // percentage.
  const percent = stats.totalRealizedPct
  // Three cases follow. Unmasked shows dollars, masked with a percentage shows the percentage, and
  // masked without one shows the notice. A percentage of exactly 0 is written as a plain "0%"
  // without passing through the signed format. The number of open trades has its own mask and can
  // appear below any of the three.
  return (
    <View style={S.card}>
      <Text style={styles.title}>{t('交易概览')}</Text>
      {!pnlMasked ? (
        <Gain text={signedUsd(totalRealizedUsd ?? 0)} style={styles.large} />
      ) : percent == null ? (
        <Text style={styles.hidden}>{t('对方已隐藏盈亏')}</Text>
      ) : (
        <Gain text={percent ? formatSignedPercent(percent) : '0%'} style={styles.large} />
      )}
      {!holdingsMasked && (
        <Text style={[S.small, { marginTop: 6 }]}>
          {fmtT(t('进行中的交易: {n}'), { n: positionsCount })}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  head: { ...inRow, justifyContent: 'space-between' },
  title: { fontSize: 13, fontWeight: '600', color: color.muted },
  large: { marginTop: 6, fontSize: 26, fontWeight: '800' },
  hidden: { marginTop: 8, fontSize: 14, color: color.muted },
  figures: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 32, rowGap: 10, marginTop: 14 },
  figure: { marginTop: 3, fontSize: 15, fontWeight: '700', color: color.text },
})
