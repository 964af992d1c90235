/*
 * Shows the live rooms in two columns under a search field, with the busiest rooms and the
 * schedules in the list's header. Rooms and schedules live in the useLive store; the component
 * itself keeps just the query and the outcome of the last finished load. A new query makes a new
 * `load`, which restarts the focus effect, so searching and reloading share one path. Submit, pull
 * to refresh and the retry button call the same `load`.
 */
import { useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { FlatList, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { repeatWhileVisible } from '../../platform/repeatWhileVisible'
import { copyText } from '../../ui/copyText'
import { EmptyState, ErrorState } from '../../ui/EmptyState'
import { PullToRefresh } from '../../ui/PullToRefresh'
import { Spinner } from '../../ui/ScreenFrame'
import { besideKeyboard } from '../../ui/TextInput'
import { OngoingStrip } from '../ui/OngoingStrip'
import { RoomCard } from '../ui/RoomCard'
import { useLive } from '../useLive'
import { HallSearch } from './HallSearch'
import { busiest, hotCode } from './hallRooms'
import { Upcoming } from './Upcoming'

const RELOAD_MS = 15_000

/** The last search, and whether it succeeded. */
type LastSearch = { query: string; isLoaded: boolean }

/** Reloads the rooms while the list is visible, and after a change of account. */
function useReloadWhileVisible(load: () => Promise<void>, userId?: number) {
  'use no memo' // the React compiler would ignore a change of `userId`
  // The callback doesn't read `userId`. It is a dependency so that another account gives a new
  // callback, which makes the focus effect clean up and load again.
  useFocusEffect(
    useCallback(() => {
      // Loads at once instead of waiting for the first interval. The value returned below is the
      // effect's cleanup, so the repetition ends on blur and before a new `load` takes over.
      void load()
      return repeatWhileVisible(load, RELOAD_MS)
    }, [load, userId]),
  )
}

/** Live and scheduled rooms, with a search. */
export function LiveTab() {
  const { navigate } = useNavigation()
  const userId = useSession(({ user }) => user?.id)
  const hall = useLive((live) => live.hall)
  const hot = hotCode(hall)
  const [query, setQuery] = useState('')
  // Stays null until a first load has finished, which NoRooms shows as a spinner.
  const [last, setLast] = useState<LastSearch | null>(null)
  const openRoom = (code: string) => navigate('LiveRoom', { code })

  const load = useCallback(async () => {
    const { loadHall, loadUpcoming } = useLive.getState()
    // Both requests run side by side, but just the result of loadHall decides between the empty
    // text and the error.
    const [isLoaded] = await Promise.all([loadHall(query), loadUpcoming()])
    setLast({ query, isLoaded })
  }, [query])

  useReloadWhileVisible(load, userId)

  return (
    <View style={{ flex: 1 }}>
      <HallSearch onSearch={setQuery} onSubmit={load} />
      <FlatList
        data={hall}
        numColumns={2}
        keyExtractor={({ code }) => code}
        {...besideKeyboard}
        refreshControl={<PullToRefresh reload={load} />}
        contentContainerStyle={{ paddingBottom: 24 }}
        ListHeaderComponent={
          <View style={styles.header}>
            <OngoingStrip rooms={busiest(hall)} onPress={({ code }) => openRoom(code)} />
            <Upcoming />
          </View>
        }
        ListEmptyComponent={<NoRooms last={last} onRetry={load} />}
        columnWrapperStyle={styles.line}
        renderItem={({ item }) => (
          <View style={styles.cell}>
            <RoomCard
              room={item}
              hot={item.code === hot}
              onPress={() => openRoom(item.code)}
              onCopy={() => void copyText(item.code)}
            />
          </View>
        )}
      />
    </View>
  )
}

function NoRooms({ last, onRetry }: { last: LastSearch | null; onRetry: () => void }) {
  const t = useT()
  if (!last) return <Spinner style={{ padding: 48 }} />
  // An empty list alone doesn't tell a failure from a hall without rooms, so the result of the
  // last load decides.
  if (!last.isLoaded) {
    return <ErrorState onRetry={onRetry} />
  }
  return (
    <EmptyState
      icon={last.query ? 'search' : 'radar'}
      text={t(last.query ? '没有匹配的直播间,换个房间号或标题试试' : '暂无直播,点右上角开播')}
    />
  )
}

const styles = StyleSheet.create({
  header: { gap: 12, paddingBottom: 10 },
  line: { paddingHorizontal: 11 },
  // Cards in a row have the same height.
  cell: { width: '50%', flexDirection: 'row', padding: 5 },
})
