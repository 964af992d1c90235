import { useEffect, useRef, useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { Social, type SocialTrade } from '../../api/social'
import { fmtCompactUsd } from '../../dapp/figures'
import { dateLocale, useT } from '../../i18n/i18n'
import { CartoonAvatar } from '../../ui/Avatar'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { useTradeColors } from '../../ui/tradePalette'
import { SectionTitle } from './SectionTitle'

/** What users shared of their trades with this token. */
export function TokenTrades({ tradeKey }: { tradeKey: string }) {
  const t = useT()
  const [trades, setTrades] = useState<SocialTrade[]>([])
  const [next, setNext] = useState<string | null>(null)
  const [loading, setLoading] = useState(true)
  const isLoading = useRef(false)

  async function load(cursor: string | null) {
    if (isLoading.current) return
    isLoading.current = true
    setLoading(true)
    try {
      const { list = [], nextCursor = null } = await Social.tokenTrades(tradeKey, cursor)
      setTrades((before) => (cursor ? [...before, ...list] : list))
      setNext(nextCursor)
    } catch {
      // What is listed stays, and the button asks again.
    }
    isLoading.current = false
    setLoading(false)
  }

  useEffect(() => void load(null), [])

  return (
    <>
      <SectionTitle title={t('本币成交流')} />
      {trades.map((trade) => (
        <TradeRow key={trade.id} trade={trade} />
      ))}
      {trades.length === 0 && !loading && (
        <Text style={{ color: theme.color.muted }}>{t('暂无成交')}</Text>
      )}
      {loading && <ActivityIndicator color={theme.color.primary} />}
      {next && !loading && (
        <Pressable role="button" onPress={() => load(next)} style={styles.more}>
          <Text style={{ color: theme.color.primary }}>{t('加载更多')}</Text>
        </Pressable>
      )}
    </>
  )
}

function TradeRow({ trade }: { trade: SocialTrade }) {
  const t = useT()
  const tc = useTradeColors()
  const { author, side, usdValue, blockTime } = trade
  const isSale = side === 'sell'
  return (
    <View style={styles.row}>
      <CartoonAvatar seed={author.userId || author.handle} size={32} />
      <View style={{ flex: 1 }}>
        <Text numberOfLines={1}>{author.displayName?.trim() || `@${author.handle}`}</Text>
        <Text style={styles.time}>{new Date(blockTime).toLocaleString(dateLocale())}</Text>
      </View>
      <View style={{ alignItems: 'flex-end' }}>
        <Text style={{ fontWeight: '700', color: isSale ? tc.sell : tc.buy }}>
          {t(isSale ? '卖出' : '买入')}
        </Text>
        <Text style={styles.time}>{fmtCompactUsd(usdValue)}</Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingVertical: 8 },
  time: { marginTop: 2, fontSize: 12, color: theme.color.muted },
  more: { alignItems: 'center', paddingVertical: 12 },
})
