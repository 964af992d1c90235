/*
 * Shows the selected market in two parts that read the same Markets object: a header row with the
 * pair, its daily change and the buttons, and a strip of figures below. Neither part keeps state.
 * Values that have not arrived yet are passed on as undefined, so both can be drawn before the
 * first data comes in.
 */
import { useNavigation } from '@react-navigation/native'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { fmtCompactUsd, formatPercent, formatSignedPercent, isLoss } from '../../format/figures'
import { timeLeft } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { IconButton } from '../../ui/IconButton'
import { leftToRight } from '../../ui/leftToRight'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { Stat } from './cells'
import { priceText } from './priceText'
import type { Markets } from './useMarkets'

type Props = { markets: Markets; onPickMarket: () => void; onOpenAccount: () => void }

/** The selected market, with buttons for its chart and for the account. */
export function MarketHeader({ markets, onPickMarket, onOpenAccount }: Props) {
  const t = useT()
  const navigation = useNavigation()
  // An empty symbol means no market is selected yet: a spinner replaces the logo, "--" replaces
  // the name and the chart button is disabled. The picker depends on the symbols list instead, so
  // it opens as soon as there is something to choose from.
  const { symbol, symbols, ticker } = markets
  // The colours below are chosen from this text and not from the raw number, so the badge and its
  // colour cannot disagree. "--" gets the neutral colours, a loss the sell colours, and the rest
  // the buy colours.
  const change = formatSignedPercent(ticker?.change24hPct)
  // The chart button opens the shared token screen. Its key carries a "perp:" prefix, as in
  // "perp:BTC", and chain is null because the market is identified by symbol and not by a token on
  // a chain. The disabled state matters here: without a symbol the key would be a bare "perp:".
  return (
    <View style={styles.header}>
      <Touch
        testID="perp-market"
        disabled={!symbols.length}
        onPress={onPickMarket}
        style={styles.market}
      >
        {symbol ? <TokenLogo symbol={symbol} size={26} /> : <ActivityIndicator color={tc.link} />}
        <View style={[styles.pair, leftToRight]}>
          <OneLine style={styles.symbol}>{symbol || '--'}</OneLine>
          <Text style={styles.quoted}>/USDC</Text>
          <Text style={[styles.kind, { color: tc.sub, backgroundColor: tc.inputBg }]}>
            {t('永续')}
          </Text>
        </View>
        <Icon name="chevron-down" size={16} color={tc.sub} />
      </Touch>
      <Text
        style={[
          styles.change,
          change === '--'
            ? { color: tc.sub, backgroundColor: tc.inputBg }
            : isLoss(change)
              ? { color: tc.sellOnTint, backgroundColor: tc.sellTint }
              : { color: tc.buyOnTint, backgroundColor: tc.buyTint },
        ]}
      >
        {change}
      </Text>
      <IconButton
        icon="candles"
        label={t('行情')}
        size={22}
        color={tc.text}
        disabled={!symbol}
        onPress={() =>
          navigation.navigate('TokenDetail', {
            tokenKey: `perp:${symbol}`,
            symbol,
            chain: null,
            hint: 'perp',
          })
        }
      />
      <Touch onPress={onOpenAccount} style={[styles.account, { backgroundColor: tc.chipBg }]}>
        <Text style={{ fontWeight: '700', color: tc.chipText }}>{t('账户')}</Text>
      </Touch>
    </View>
  )
}

/** Prices, funding and volume of the selected market. */
export function MarketFigures({ markets }: { markets: Markets }) {
  const t = useT()
  const { symbol, markPx, ticker, funding } = markets
  // Time until the next funding. When it is missing or has reached zero, the label shows the plain
  // name without a countdown.
  const left = funding?.leftMs
  // Funding rates are often only hundredths of a percent, so they get four decimals; with two,
  // small changes would be lost. The mark price is formatted by symbol, like the prices in the
  // order book.
  return (
    <View style={styles.figures}>
      <Stat big isCompact label={t('标记价格')} value={priceText(symbol, markPx)} />
      <Stat
        isCompact
        label={left ? `${t('资金费率')} · ${timeLeft(left)}` : t('资金费率')}
        value={formatPercent(funding?.fundingRate, 4)}
      />
      <Stat isCompact label={t('未平仓量')} value={fmtCompactUsd(ticker?.openInterest)} />
      <Stat isCompact label={t('24h 量')} value={fmtCompactUsd(ticker?.vol24h)} />
    </View>
  )
}

/**
 * In pair, a part that does not fit wraps onto a second line, which the fixed height of 24 cuts
 * off. The kind badge is 18 high with margins of 3 above and below, which adds up to the same 24.
 * A taller badge would be clipped even when it fits beside the symbol.
 */
const styles = StyleSheet.create({
  header: { ...inRow, gap: 10, paddingHorizontal: 16, paddingVertical: 10 },
  market: { ...inRow, flex: 1, gap: 6 },
  /** One line high. Parts that don't fit beside the symbol are hidden. */
  pair: { flexShrink: 1, flexDirection: 'row', flexWrap: 'wrap', height: 24, overflow: 'hidden' },
  symbol: { fontSize: 16, lineHeight: 24, fontWeight: '700' },
  quoted: { fontSize: 12, lineHeight: 26, color: tc.sub },
  kind: {
    fontSize: 11,
    fontWeight: '600',
    lineHeight: 18,
    marginStart: 6,
    marginVertical: 3,
    paddingHorizontal: 5,
    borderRadius: TR.radius.sm,
    overflow: 'hidden',
  },
  change: {
    fontSize: 13,
    fontWeight: '700',
    paddingHorizontal: 7,
    paddingVertical: 3,
    borderRadius: TR.radius.sm,
    overflow: 'hidden',
    fontVariant: ['tabular-nums'],
  },
  account: { borderRadius: TR.radius.chip, paddingHorizontal: 10, paddingVertical: 8 },
  figures: { flexDirection: 'row', gap: 8 },
})
