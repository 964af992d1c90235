/*
 * Lists a trader's best earning tokens, a row each with logo, symbol, realized profit and, where
 * known, the profit rate. The order of the rows is that of `tokens`; nothing is sorted here. A tap
 * hands the token's key and symbol to `onToken`, so the caller decides where it leads.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { TraderStats } from '../../../api/social'
import { signedPercent, signedUsd } from '../../../format/figures'
import { useT } from '../../../i18n/i18n'
import { Text } from '../../../ui/Text'
import { theme } from '../../../ui/theme'
import { Gain } from '../../kit/Gain'
import { cleanSym } from '../../kit/tokenTexts'
import { TokLogo } from './TokLogo'

type Props = {
  tokens: NonNullable<TraderStats['topEarningTokens']>
  /**
   * Without this callback the rows are disabled and have no link role. Either argument can be
   * undefined, as the row passes on what the token has.
   */
  onToken?: (tokenKey?: string, symbol?: string) => void
}

export function TopTokens({ tokens, onToken }: Props) {
  const t = useT()
  // Must stay below `useT`, because hooks have to run in the same order on every render.
  if (tokens.length === 0) return null
  // `profitRate` is a fraction, so 0.25 goes to the formatter as 25. A rate of 0 is still shown,
  // since the check is for null or undefined only. The rate's View is drawn even when empty, which
  // keeps the profits of the rows aligned.
  return (
    <View>
      <Text style={styles.caption}>{t('最赚钱的币')}</Text>
      {tokens.map(({ tokenKey, symbol, logoUrl, realizedPnl, profitRate }) => (
        <Pressable
          key={tokenKey ?? symbol}
          role={onToken && 'link'}
          disabled={!onToken}
          onPress={() => onToken?.(tokenKey, symbol)}
          style={styles.row}
        >
          <TokLogo uri={logoUrl} symbol={symbol} size={22} />
          <Text numberOfLines={1} style={styles.symbol}>
            {cleanSym(symbol)}
          </Text>
          <Gain text={signedUsd(realizedPnl)} style={styles.figure} />
          <View style={styles.rate}>
            {profitRate != null && (
              <Text style={styles.percent}>{signedPercent(profitRate * 100, 0)}</Text>
            )}
          </View>
        </Pressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  caption: { marginBottom: 4, fontSize: 12, color: theme.color.muted },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingVertical: 7 },
  symbol: { flex: 1, fontSize: 14, fontWeight: '700', color: theme.color.text },
  figure: { fontSize: 13, fontWeight: '700' },
  rate: { minWidth: 56, alignItems: 'flex-end' },
  percent: { fontSize: 12, color: theme.color.muted },
})
