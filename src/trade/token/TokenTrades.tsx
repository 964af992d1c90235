import { useNavigation } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { ActivityIndicator } from 'react-native'
import { Social, type SocialTrade } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { TradeRow } from '../../social/kit/TradeRow'
import { useLang } from '../../social/kit/useLang'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { SectionTitle } from './SectionTitle'

/** What users shared of their trades with this token. */
export function TokenTrades({ tradeKey }: { tradeKey: string }) {
  const t = useT()
  const lang = useLang()
  const { navigate } = useNavigation()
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
        <TradeRow
          key={trade.id}
          trade={trade}
          lang={lang}
          onAuthor={() => navigate('Profile', { handle: trade.author.handle })}
        />
      ))}
      {trades.length === 0 && !loading && (
        <Text style={{ color: theme.color.muted }}>{t('暂无成交')}</Text>
      )}
      {loading && <ActivityIndicator color={theme.color.primary} />}
      {next && !loading && <LinkButton label={t('加载更多')} onPress={() => void load(next)} />}
    </>
  )
}
