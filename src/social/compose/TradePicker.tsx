/*
 * Lists the user's own trades in a sheet and passes the chosen one to the parent, which also has
 * to close the sheet. The trades come from two requests in a row, since the second needs the
 * handle from the profile.
 */
import { Social, type SocialTrade } from '../../api/social'
import { networkName } from '../../chains/catalogue'
import { usd } from '../../format/figures'
import { timeAgo } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { LoadState } from '../../ui/EmptyState'
import { Icon } from '../../ui/Icon'
import { ItemRow, ruled } from '../../ui/ItemRow'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import { useLoad } from '../../ui/useLoad'
import { useNow } from '../../ui/useNow'
import { tradeAction } from '../kit/describeTrade'
import { cleanSym } from '../kit/tokenTexts'

/** Newest first. */
export async function ownTrades(): Promise<SocialTrade[]> {
  const { profile } = await Social.profile()
  // Throwing makes this a failed load with a retry. An empty list would wrongly claim that the
  // user has no trades.
  if (!profile) throw new Error('Could not load the profile: the response has none')
  return (await Social.profileTrades(profile.handle, { filter: 'all' })).list ?? []
}

type Props = { visible: boolean; onClose: () => void; onPick: (trade: SocialTrade) => void }

/** Lets the user choose one of their own trades. */
export function TradePicker({ visible, onClose, onPick }: Props) {
  const t = useT()
  return (
    <Sheet visible={visible} onClose={onClose} title={t('选择一笔成交')} scroll>
      <Trades onPick={onPick} />
    </Sheet>
  )
}

function Trades({ onPick }: Pick<Props, 'onPick'>) {
  const t = useT()
  const { load, retry } = useLoad('', ownTrades)
  // LoadState covers loading, failure and an empty list, so the code below has at least one trade.
  if (load.status !== 'ready' || !load.answer.length) {
    const empty = t('你还没有可关联的成交')
    return <LoadState load={load} icon="candles" empty={empty} onRetry={retry} />
  }
  return load.answer.map((trade) => (
    <TradeLine key={trade.id} trade={trade} onPress={() => onPick(trade)} />
  ))
}

function TradeLine({ trade, onPress }: { trade: SocialTrade; onPress: () => void }) {
  const { chain, usdValue, blockTime } = trade
  // Only a missing value is left out; a value of 0 is still formatted.
  const value = usdValue === undefined ? '' : usd(usdValue)
  // Empty parts are filtered out before joining, so a trade without a value doesn't leave two
  // separators in a row.
  const about = [networkName(chain), value, timeAgo(blockTime, useNow())]
  return (
    <ItemRow
      role="button"
      title={cleanSym(trade.symbol)}
      marks={<ActionLabel trade={trade} />}
      about={about.filter(Boolean).join('  ·  ')}
      onPress={onPress}
      style={ruled}
    >
      <Icon name="plus" size={18} color={color.primary} />
    </ItemRow>
  )
}

/** The kind of trade, in its colour. */
export function ActionLabel({
  trade,
}: {
  /**
   * Asks for just these three fields, so that an attached trade fits as well as one from the list.
   */
  trade: Pick<SocialTrade, 'category' | 'action' | 'side'>
}) {
  const t = useT()
  const { label, tone } = tradeAction(trade)
  // `tone` is the name of a theme colour, and `label` a source text that still has to be
  // translated.
  return <Text style={{ fontWeight: '700', color: color[tone] }}>{t(label)}</Text>
}
