import { useNavigation } from '@react-navigation/native'
import { useT } from '../../i18n/i18n'
import { attach } from '../../social/compose/attachment'
import { ownTrades } from '../../social/compose/TradePicker'
import { LinkButton } from '../../ui/LinkButton'
import { useBusy } from '../../ui/useBusy'

/** Opens a new post about a finished swap. */
export function PostTrade({ symbols }: { symbols: readonly string[] }) {
  const t = useT()
  const { navigate } = useNavigation()
  const { busy, run } = useBusy()

  const post = () =>
    run(async () => {
      const trades = await ownTrades().catch(() => []) // the user can also choose the trade in the post
      const trade = trades.find(({ symbol }) => symbols.includes(symbol.toUpperCase()))
      navigate('Compose', trade && { prefill: attach(trade) })
    })

  return <LinkButton label={t('发动态分享这笔交易')} disabled={busy} onPress={post} />
}
