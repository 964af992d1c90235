/*
 * Loads one trader with recent events and shows them as a list below a profile header. `read`
 * fetches and checks the answer, `useLoad` holds it, and `content` draws either the load state or
 * the list. The follow button in the header reports back through `showFollowing`, which edits the
 * loaded answer, so no new request is needed to redraw it.
 */
import { StyleSheet } from 'react-native'
import { useSession } from '../../../account/session'
import { Radar, type RadarSignal, type RadarTrader } from '../../../api/social'
import { timeAgo } from '../../../format/times'
import { useT } from '../../../i18n/i18n'
import { useParams } from '../../../navigation/useParams'
import { useStack } from '../../../navigation/useStack'
import { EmptyState, LoadState } from '../../../ui/EmptyState'
import { Screen } from '../../../ui/headers'
import { List } from '../../../ui/List'
import { Text } from '../../../ui/Text'
import { Touch } from '../../../ui/Touch'
import { color, S } from '../../../ui/theme'
import { useLoad } from '../../../ui/useLoad'
import { useNow } from '../../../ui/useNow'
import { narrateText, tradeOf } from '../../kit/describeTrade'
import { TraderHead } from './TraderHead'

async function read(id: number | string) {
  const { trader, events = [] } = await Radar.trader(id)
  // Turns an answer without a trader into a failed load, so the code below can rely on `trader`
  // being there. Missing events are no failure; they become an empty list.
  if (!trader) throw new Error('Could not load the trader: the response has none')
  return { trader, events }
}

/** A tracked trader with statistics and the latest trades. */
export function TraderDetailScreen() {
  const t = useT()
  const { id } = useParams('TraderDetail')
  const { navigate } = useStack()
  const userId = useSession(({ user }) => user?.id)
  // The key holds the user as well as the trader, so two accounts never share a key for the same
  // trader.
  const { load, retry, change } = useLoad(`${id} ${userId}`, () => read(id), 'trader')
  // Copies the answer with a new `following` and keeps the events. `useToggle` calls this before
  // the request is sent, and again with the old value if the request fails.
  const showFollowing = (following: boolean) =>
    change((current) => ({ ...current, trader: { ...current.trader, following } }))

  function content() {
    // Covers every state but a finished load. `load.answer` may be read only after this check.
    if (load.status !== 'ready') {
      return <LoadState load={load} missing={t('交易者不存在')} onRetry={retry} />
    }
    const { trader, events } = load.answer
    return (
      <List
        data={events}
        keyExtractor={(event) => `ev-${event.id}`}
        renderItem={({ item }) => (
          <EventRow
            event={item}
            trader={trader}
            onPress={() => navigate('SignalDetail', { id: item.id })}
          />
        )}
        ListHeaderComponent={<TraderHead trader={trader} showFollowing={showFollowing} />}
        ListEmptyComponent={<EmptyState text={t('暂无近期信号')} />}
        contentContainerStyle={{ paddingBottom: 24 }}
      />
    )
  }

  return <Screen title={t('交易者')}>{content()}</Screen>
}

type EventProps = { event: RadarSignal; trader: RadarTrader; onPress: () => void }

/**
 * The trader's category is written over the event's own before the text is made, so the rows of
 * one trader agree on it. `useNow` is a hook called inside the JSX, so it must not become
 * conditional.
 */
function EventRow({ event, trader: { category }, onPress }: EventProps) {
  const t = useT()
  return (
    <Touch onPress={onPress} style={styles.row}>
      <Text numberOfLines={2} style={styles.text}>
        {narrateText(tradeOf({ ...event, category }), t)}
      </Text>
      <Text style={S.small}>{timeAgo(event.blockTime, useNow())}</Text>
    </Touch>
  )
}

const styles = StyleSheet.create({
  row: {
    gap: 4,
    marginHorizontal: 16,
    paddingVertical: 12,
    borderBottomWidth: 1,
    borderBottomColor: color.border,
  },
  text: { fontSize: 14, lineHeight: 20, color: color.text },
})
