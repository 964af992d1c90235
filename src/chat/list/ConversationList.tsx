/*
 * Draws the user's chats, either inside a tab or as a screen of its own, which can be limited to
 * groups. Each focus tells the chat store to hydrate, connect and load, and the rows follow from
 * what the store then holds. Whether a load has finished is remembered here per user, while its
 * failure is read from the store. Together they decide what an empty list shows: a login, a
 * loading or failed state, or a hint.
 */
import { useFocusEffect, useNavigation } from '@react-navigation/native'
import { type ReactNode, useCallback, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { NameCard } from '../../account/NameCard'
import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import type { RouteParams } from '../../navigation/routes'
import { EmptyState, LoadState } from '../../ui/EmptyState'
import { List } from '../../ui/List'
import { PullToRefresh } from '../../ui/PullToRefresh'
import { Text } from '../../ui/Text'
import { color, S } from '../../ui/theme'
import { UgcConsentGate } from '../../ui/UgcConsentGate'
import type { Conversation } from '../store/records'
import { useChat } from '../store/useChat'
import { useConnecting } from '../store/useConnecting'
import { ConversationRow } from './ConversationRow'
import { ListHeader } from './ListHeader'
import { QuickEntries } from './QuickEntries'

/**
 * The heading text is also the key of its row in the list, so the two headings have to differ.
 */
type ListRow = Conversation | { heading: '置顶' | '全部' }

/** Splits the list into pinned and other conversations, each with a heading. */
function listRows(conversations: readonly Conversation[]): ListRow[] {
  const pinned = conversations.filter((each) => each.pinned)
  // Without pinned chats there are no headings at all.
  if (pinned.length === 0) return [...conversations]
  const others = conversations.filter((each) => !each.pinned)
  // With A pinned and B and C not, the rows are 置顶, A, 全部, B, C. If all chats are pinned, the
  // second heading is left out. Both filters keep the order of the store.
  const rest: ListRow[] = others.length > 0 ? [{ heading: '全部' }, ...others] : []
  return [{ heading: '置顶' }, ...pinned, ...rest]
}

type Props = {
  /** True inside a tab, which has its own header. */
  embedded?: boolean
  /** Shown in a tab without any chats. */
  emptyComponent?: ReactNode
  route?: { params?: RouteParams['ConversationList'] }
}

/** The user's chats, the pinned ones first. */
export function ConversationList({ embedded = false, emptyComponent, route }: Props) {
  const t = useT()
  const { goBack, navigate } = useNavigation()
  const userId = useSession(({ user }) => user?.id)
  const conversations = useChat((chat) => chat.conversations)
  const listFailed = useChat((chat) => chat.listFailed)
  /** The user whose list was loaded. */
  const [loadedFor, setLoadedFor] = useState<number>()
  // The route parameter has no effect inside a tab.
  const groupsOnly = !embedded && route?.params?.groupsOnly === true
  const rows = useMemo(
    () => listRows(conversations.filter(({ type }) => !groupsOnly || type === 'group')),
    [conversations, groupsOnly],
  )

  // After a change of user, loadedFor still names the previous one, so the status is 'loading' at
  // once. With nobody logged in and nothing loaded, both are undefined, which is why renderEmpty
  // checks the user first.
  const status = loadedFor !== userId ? 'loading' : listFailed ? 'failed' : 'ready'
  // Records the user for whom the load began, so a late answer for a previous account does not
  // mark the new one's list as loaded.
  const load = useCallback(async () => {
    await useChat.getState().loadConversations()
    setLoadedFor(userId)
  }, [userId])

  // Runs at each focus, and again if the user changes while the screen has it. load has to stay
  // the same between renders, or each render would start all four calls again.
  useFocusEffect(
    useCallback(() => {
      if (!userId) return
      const { hydrate, initWs, loadFriendReqCount } = useChat.getState()
      void hydrate()
      void initWs()
      void load()
      void loadFriendReqCount()
    }, [userId, load]),
  )

  function retry() {
    // Undefined differs from the current user's id, so the failure gives way to the loading state
    // while the request runs.
    setLoadedFor(undefined)
    void load()
  }

  function renderEmpty() {
    if (!userId)
      return <EmptyState icon="comment" action={t('登录 / 注册')} onPress={requireLogin} />
    // Comes before the texts below, so that nobody is told they have no chats before a load has
    // succeeded.
    if (status !== 'ready') return <LoadState load={{ status }} onRetry={retry} />
    return groupsOnly ? (
      <EmptyState
        icon="comment"
        text={t('还没有加入群聊')}
        action={t('发现群聊')}
        onPress={() => navigate('GroupDiscover')}
      />
    ) : (
      <EmptyState icon="comment" text={t('还没有会话,点右上角发起聊天')} />
    )
  }

  // Takes the place of the whole list, but only in a tab, with no rows, when nothing is loading or
  // failed. Otherwise the value is falsy and the list is drawn.
  const invitation = embedded && rows.length === 0 && status === 'ready' && emptyComponent

  return (
    <View style={S.screen}>
      {!embedded && <ListHeader groupsOnly={groupsOnly} />}
      {invitation ? (
        <>
          {shortcuts}
          {invitation}
        </>
      ) : (
        <List
          data={rows}
          ListHeaderComponent={
            <>
              {embedded && shortcuts}
              {rows.length > 0 && nameCard}
            </>
          }
          keyExtractor={(row) => ('heading' in row ? row.heading : String(row.convId))}
          getItemType={(row) => ('heading' in row ? 'heading' : 'conversation')}
          renderItem={drawRow}
          ItemSeparatorComponent={Separator}
          ListEmptyComponent={renderEmpty()}
          refreshControl={<PullToRefresh reload={load} />}
          // New conversations appear at the top and stay visible.
          maintainVisibleContentPosition={{ disabled: true }}
        />
      )}
      {!!userId && <UgcConsentGate onDecline={embedded ? undefined : goBack} />}
    </View>
  )
}

// A constant, because a new function would render the whole list for each message.
const nameCard = <NameCard />
/**
 * Created once, so React can skip these elements when the list renders; they still update through
 * their own hooks.
 */
const shortcuts = (
  <>
    <QuickEntries />
    <ConnectingLine />
  </>
)
const drawRow = ({ item }: { item: ListRow }) =>
  'heading' in item ? <Heading text={item.heading} /> : <ConversationRow conversation={item} />

/** Shown below the header of a tab, which has no space for it. */
function ConnectingLine() {
  const t = useT()
  return useConnecting() && <Text style={styles.connecting}>{t('连接中…')}</Text>
}

function Heading({ text }: { text: string }) {
  const t = useT()
  return (
    <Text role="heading" style={styles.heading}>
      {text === '置顶' ? t('置顶', '已置顶') : t(text)}
    </Text>
  )
}

/**
 * leadingItem is the row above the line. A heading has no line below it, but the last pinned chat
 * has one before the next heading.
 */
function Separator({ leadingItem }: { leadingItem?: ListRow }) {
  if (leadingItem && 'heading' in leadingItem) return null
  return (
    <View style={styles.line}>
      <View style={styles.rule} />
    </View>
  )
}

/**
 * The rule starts at 76, which is the row's padding of 16, its picture of 48 and its gap of 12, so
 * it lines up with the words.
 */
const styles = StyleSheet.create({
  heading: { ...S.label, marginBottom: 0, paddingHorizontal: 16, paddingTop: 12, paddingBottom: 4 },
  connecting: { paddingBottom: 6, textAlign: 'center', fontSize: 12, color: color.muted },
  line: { backgroundColor: color.surface },
  rule: { height: StyleSheet.hairlineWidth, marginStart: 76, backgroundColor: color.border },
})
