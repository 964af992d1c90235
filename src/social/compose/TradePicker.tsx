import { Pressable, StyleSheet, View } from 'react-native'
import { Social, type SocialTrade } from '../../api/social'
import { networkName } from '../../chains/catalogue'
import { usd } from '../../format/figures'
import { timeAgo } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { LoadNote, Note } from '../../ui/Note'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { useLoad } from '../../ui/useLoad'
import { useNow } from '../../ui/useNow'
import { deedOf } from '../kit/tellTrade'
import { cleanSym } from '../kit/tokenTexts'

/** The newest comes first. */
export async function ownTrades(): Promise<SocialTrade[]> {
  const { profile } = await Social.profile()
  if (!profile) throw new Error('an answer without its profile')
  return (await Social.profileTrades(profile.handle, { filter: 'all' })).list ?? []
}

type Props = { visible: boolean; onClose: () => void; onPick: (trade: SocialTrade) => void }

/** Chooses one of the user's own trades. */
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
  if (load.status !== 'ready') return <LoadNote load={load} onRetry={retry} />
  if (load.answer.length === 0) {
    return <Note icon="candles" text={t('你还没有可关联的成交')} />
  }
  return load.answer.map((trade) => (
    <TradeLine key={trade.id} trade={trade} onPress={() => onPick(trade)} />
  ))
}

function TradeLine({ trade, onPress }: { trade: SocialTrade; onPress: () => void }) {
  const { chain, usdValue, blockTime } = trade
  const about = [
    networkName(chain),
    usdValue === undefined ? '' : usd(usdValue),
    timeAgo(blockTime, useNow()),
  ]
  return (
    <Pressable role="button" onPress={onPress} style={styles.row}>
      <View style={{ flex: 1 }}>
        <Text style={styles.symbol}>
          {cleanSym(trade.symbol)}
          {'  '}
          <DeedWord trade={trade} />
        </Text>
        <Text style={styles.about}>{about.filter(Boolean).join('  ·  ')}</Text>
      </View>
      <Icon name="plus" size={18} color={theme.color.primary} />
    </Pressable>
  )
}

/** What was done, in its colour. */
export function DeedWord({ trade }: { trade: Pick<SocialTrade, 'category' | 'action' | 'side'> }) {
  const t = useT()
  const { word, tone } = deedOf(trade)
  return <Text style={{ fontWeight: '700', color: theme.color[tone] }}>{t(word)}</Text>
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 12,
    borderBottomWidth: 1,
    borderBottomColor: theme.color.border,
  },
  symbol: { fontSize: 15, fontWeight: '700', color: theme.color.text },
  about: { marginTop: 3, fontSize: 12, color: theme.color.muted },
})
