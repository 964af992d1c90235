/*
 * Lists a token's shared trades page by page below a section title. `usePages` holds the rows and
 * the loading state, and calls the loader here with a cursor for each further page. The rows stay
 * on screen while the message, error, spinner or button below them changes with the status.
 */
import { useNavigation } from '@react-navigation/native'
import { ActivityIndicator } from 'react-native'
import { Social } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { TradeRow } from '../../social/kit/TradeRow'
import { useLang } from '../../social/kit/useLang'
import { ErrorState } from '../../ui/EmptyState'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { color, S } from '../../ui/theme'
import { usePages } from '../../ui/usePages'
import { SectionTitle } from './Security'

/** Trades of this token that users have shared. */
export function TokenTrades({ tradeKey }: { tradeKey: string }) {
  const t = useT()
  const lang = useLang()
  const { navigate } = useNavigation()
  // `tradeKey` identifies the list, and the last function gives the identity of a trade.
  const { items, hasMore, status, refresh, loadMore } = usePages(
    tradeKey,
    async (from?: string) => {
      // A response without `list` counts as an empty page. An empty cursor becomes `undefined`,
      // the value that stands for "no next page" here.
      const { list = [], nextCursor } = await Social.tokenTrades(tradeKey, from)
      return { items: list, next: nextCursor || undefined }
    },
    ({ id }) => id,
  )

  // The test for the prefix "loading" also covers "loadingMore", so one spinner serves both the
  // first page and later ones. The button is hidden during "loadingMore", which prevents a second
  // tap from asking for the same page.
  return (
    <>
      <SectionTitle title={t('本币成交流')} />
      {items.map((trade) => (
        <TradeRow
          key={trade.id}
          trade={trade}
          lang={lang}
          onAuthor={() => navigate('Profile', { handle: trade.author.handle })}
        />
      ))}
      {status === 'ready' && items.length === 0 && <Text style={S.muted}>{t('暂无成交')}</Text>}
      {status === 'failed' && <ErrorState onRetry={refresh} />}
      {status.startsWith('loading') && <ActivityIndicator color={color.primary} />}
      {hasMore && status !== 'loadingMore' && (
        <LinkButton label={t('加载更多')} onPress={() => void loadMore()} />
      )}
    </>
  )
}
