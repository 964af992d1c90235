/*
 * Shows the transactions of the active wallet grouped by day, with a search field, filter chips
 * and, if there are several wallets, a picker. Records come from `useTxPages`, pass through
 * `findRecords` and `toLines`, and reach the list as headings and rows. The filter goes to the
 * page loader as well as to `findRecords`, while the search covers just what is loaded. One
 * `pages` object drives loading on scroll, pulling to refresh, the empty state and the footer.
 */
import { useNavigation } from '@react-navigation/native'
import { useCallback, useMemo, useState } from 'react'
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  StyleSheet,
  View,
} from 'react-native'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { RefreshControl } from '../../platform/RefreshControl'
import { EmptyState, ErrorState } from '../../ui/EmptyState'
import { Screen } from '../../ui/headers'
import { Icon } from '../../ui/Icon'
import { List } from '../../ui/List'
import { SearchField } from '../../ui/SearchField'
import { Segments } from '../../ui/segments'
import { besideKeyboard } from '../../ui/TextInput'
import { tc } from '../../ui/tradePalette'
import { useToday } from '../../ui/useNow'
import { st } from '../../ui/walletKit'
import { WalletPicker } from '../pickers/WalletPicker'
import type { ListedTx } from '../records/txRecords'
import { HistoryEnd } from './HistoryEnd'
import { HistoryLine } from './HistoryRow'
import { FILTERS, type Filter, findRecords, toLines } from './listing'
import { type TxPages, useTxPages } from './useTxPages'

/** Distance from the end of the list, in pixels, at which the next page loads. */
const NEAR_END = 400

/** Every transaction of the active wallet. */
export function History() {
  const t = useT()
  const { navigate } = useNavigation()
  const [filter, setFilter] = useState<Filter>('all')
  const [query, setQuery] = useState('')
  const pages = useTxPages(filter)
  const severalWallets = useSession((session) => session.wallets.length > 1)
  const { items: records, status } = pages
  const today = useToday()
  // `today` and `t` are dependencies because the headings contain words such as "今天": a new day or
  // another language must rebuild the lines even if the records are the same.
  const lines = useMemo(
    () => toLines(findRecords(records, filter, query), t, today),
    [records, filter, query, t, today],
  )
  // Keeps the same function between renders. The rows are memoized, and a new callback each time
  // would make them all render again.
  const open = useCallback((tx: ListedTx) => navigate('TxDetail', { tx }), [navigate])

  const loadNearEnd = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { contentOffset, contentSize, layoutMeasurement } = nativeEvent
    // With content 2000 high, an offset of 1100 and a viewport of 600, 300 pixels remain, which is
    // below `NEAR_END`, so the next page is requested. Content shorter than the viewport gives a
    // negative distance and counts as near the end too.
    const distanceToEnd = contentSize.height - contentOffset.y - layoutMeasurement.height
    // After a failure the user decides when to try again.
    if (distanceToEnd < NEAR_END && status !== 'moreFailed') void pages.loadMore()
  }

  return (
    <Screen
      title={t('交易记录', '历史记录')}
      right={<Icon name="doc" size={20} color={tc.sub} />}
      style={st.screen}
    >
      <SearchField
        value={query}
        onChangeText={setQuery}
        placeholder={t('搜索币种 / 链 / 地址 / hash')}
        style={{ marginHorizontal: 16 }}
      />
      {severalWallets && (
        <View style={{ marginHorizontal: 16, marginTop: 12 }}>
          <WalletPicker />
        </View>
      )}
      <Chips chosen={filter} onChoose={setFilter} />
      <List
        data={lines}
        keyExtractor={({ key }) => key}
        getItemType={(line) => ('day' in line ? 'day' : 'tx')}
        renderItem={({ item }) => <HistoryLine line={item} onOpen={open} />}
        onScroll={loadNearEnd}
        refreshControl={
          <RefreshControl
            refreshing={status === 'refreshing'}
            onRefresh={() => void pages.refresh()}
          />
        }
        // Scrolls to the top, where new transactions appear.
        maintainVisibleContentPosition={{ disabled: true }}
        {...besideKeyboard}
        contentContainerStyle={{ paddingHorizontal: 16, paddingBottom: 32 }}
        ListEmptyComponent={<NoRows pages={pages} />}
        ListFooterComponent={lines.length > 0 ? <HistoryEnd pages={pages} /> : null}
      />
    </Screen>
  )
}

/**
 * `flexGrow: 0` keeps the scroll view as high as its chips, since by default it would grow and
 * take space from the list below. With "handled", a chip reacts to the first tap while the
 * keyboard is open, instead of that tap only closing the keyboard.
 */
function Chips({ chosen, onChoose }: { chosen: Filter; onChoose: (filter: Filter) => void }) {
  const t = useT()
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={{ flexGrow: 0 }}
      contentContainerStyle={styles.chips}
    >
      <Segments
        value={chosen}
        onChange={onChoose}
        options={FILTERS.map(({ filter, label }) => ({
          key: filter,
          label: filter === 'out' ? t(label, '已发送') : t(label),
        }))}
      />
    </ScrollView>
  )
}

/** Shown if there are no rows: loading, failed or empty. */
function NoRows({ pages }: { pages: TxPages }) {
  const t = useT()
  const { navigate } = useNavigation()
  const { status, items, hasMore, refresh } = pages
  if (status === 'loading') return <EmptyState icon="history" text={t('加载中…')} />
  // Replaces everything with a retry that starts over through `refresh`. A failure of a later page
  // has the status "moreFailed" and passes this test, since `HistoryEnd` offers its own retry.
  if (status === 'failed') {
    return <ErrorState text={t('加载失败,请重试')} onRetry={() => void refresh()} />
  }
  // Counts the loaded records, not the visible rows. If a search hides all of them, `items` isn't
  // empty and the button for receiving stays away.
  const isNew = items.length === 0 && status === 'ready'
  return (
    <>
      <EmptyState
        icon="history"
        text={t('暂无交易记录')}
        action={isNew ? t('接收') : undefined}
        onPress={() => navigate('Receive')}
      />
      {/* Older records may contain matches for the search. */}
      {hasMore && <HistoryEnd pages={pages} />}
    </>
  )
}

/**
 * Applied to the content of the scroll view, so the side padding scrolls along with the chips.
 */
const styles = StyleSheet.create({
  chips: { gap: 8, paddingHorizontal: 16, paddingVertical: 12 },
})
