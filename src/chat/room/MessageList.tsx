/*
 * Turns the stored messages of one conversation into rows and draws them in a scrolling list. The
 * store supplies the messages, the block list, the history state and the read marks; messageRows
 * combines the messages into rows, which MessageListRow draws. One list ref is shared by the hook
 * that sticks to the end and the hook that marks messages as read, and both hand back handlers for
 * the list. Reaching the top loads older messages, whose status floats over the list. What stands
 * in for missing messages depends on the history state.
 */
import type { FlashListRef } from '@shopify/flash-list'
import { useEffect, useMemo, useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { fmtT, useT } from '../../i18n/i18n'
import { EmptyState, ErrorState } from '../../ui/EmptyState'
import { Icon } from '../../ui/Icon'
import { LinkButton } from '../../ui/LinkButton'
import { List } from '../../ui/List'
import { Spinner } from '../../ui/ScreenFrame'
import { Text } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { color, inRow } from '../../ui/theme'
import { useToday } from '../../ui/useNow'
import { useStickToBottom } from '../../ui/useStickToBottom'
import type { ChatFields } from '../store/chatState'
import { lastSeq } from '../store/mergeMessages'
import type { ChatMessage, GroupLive } from '../store/records'
import { unreadIn } from '../store/unreadIn'
import { useChat } from '../store/useChat'
import { MessageListRow, type RowTaps } from './MessageListRow'
import { type MessageRow, messageRows } from './messageRows'
import { useMarkAsRead } from './useMarkAsRead'
import type { Person } from './useRoomData'

type Props = {
  convId: number
  group: boolean
  myId: number
  senderOf(senderId: number): Person
  lives?: GroupLive[]
  selecting: boolean
  isSelected(message: ChatMessage): boolean
  taps: RowTaps
}

/**
 * One shared array, so that a conversation without messages gives the same reference on each
 * render. A fresh [] would rebuild the memoized rows every time.
 */
const NONE: ChatMessage[] = []
/** The visible part of a message that counts as seen. Long messages can be higher than the screen. */
const VIEWABILITY = { itemVisiblePercentThreshold: 30 }

export function MessageList(props: Props) {
  const { convId, group, myId, senderOf, lives, selecting, isSelected, taps } = props
  const t = useT()
  const list = useRef<FlashListRef<MessageRow>>(null)
  const { follows, goToEnd, watch } = useStickToBottom(list)
  const messages = useChat(({ msgs }) => msgs[convId]) ?? NONE
  const blockedIds = useChat((chat) => chat.blockedIds)
  const { seenUpTo, markVisible } = useMarkAsRead(convId, group, list, lastSeq(messages))
  // The store keeps a single history state, which belongs to the active conversation. While convId
  // is not the active one, that state would describe another conversation, so this list counts as
  // loading.
  const history = useChat((chat) => (chat.activeConvId === convId ? chat.history : 'loading'))
  const older = useOlderMessages(convId)
  const today = useToday()
  const rows = useMemo(
    () => messageRows(messages, { group, myId, blockedIds }, t, today),
    [messages, group, myId, blockedIds, t, today],
  )
  // A falsy value means that the live rooms are unknown, and then no row treats one as ended. An
  // empty array still gives an empty set, which is truthy, so in that case every code counts as
  // ended.
  const liveCodes = useMemo(
    () => group && lives && new Set(lives.map(({ code }) => code)),
    [group, lives],
  )
  const readSeq = useReadSeq(convId, group, myId)
  // The newest own message with a sequence number; unsent ones have none and are passed over. Only
  // this row can carry the read note. With own messages 5 and 8 and a read mark of 6, neither
  // shows it: 8 is above 6, and 5 is not the newest.
  const lastRead = rows.findLast(({ message }) => message.senderId === myId && message.seq)

  // Nothing counts as new while the list follows the end, or before there is a position up to
  // which messages were seen.
  const newCount =
    follows || !seenUpTo ? 0 : unreadIn(messages, seenUpTo, { group, myId, blockedIds }).length

  // Scrolls to the end after the user has sent a message.
  const newest = rows.at(-1)
  // Null when someone else wrote the newest message, so an incoming message does not trigger the
  // scroll below. Older messages added at the top leave this key unchanged and do not trigger it
  // either.
  const ownNewestKey = newest?.message.senderId === myId ? newest.key : null
  useEffect(() => {
    if (ownNewestKey) goToEnd()
  }, [ownNewestKey])

  // Used in two places: as the content of an empty list, and as the header above unsent messages
  // while the history is not ready.
  const state = <HistoryNote convId={convId} history={history} />
  // Unsent messages may be the only ones in the list.
  const isMissing = history !== 'ready' && !messages.some(({ seq }) => seq)

  return (
    <>
      <List
        ref={list}
        data={rows}
        keyExtractor={({ key }) => key}
        getItemType={({ message }) => message.type}
        renderItem={({ item: { key, message, time } }) => {
          const sender = senderOf(message.senderId)
          const isMine = message.senderId === myId
          const read = key === lastRead?.key && (message.seq ?? 0) <= readSeq
          return (
            <MessageListRow
              message={message}
              time={time}
              isMine={isMine}
              showSender={group && !isMine}
              senderName={sender.name}
              senderAvatar={sender.avatar}
              senderHandle={sender.handle}
              note={read ? t('已读') : undefined}
              selecting={selecting}
              selected={selecting && isSelected(message)}
              liveCodes={liveCodes || undefined}
              taps={taps}
            />
          )
        }}
        {...watch}
        onViewableItemsChanged={markVisible}
        viewabilityConfig={VIEWABILITY}
        onStartReached={older.load}
        onStartReachedThreshold={0.4}
        {...besideKeyboard}
        contentContainerStyle={{ paddingBottom: 8 }}
        ListHeaderComponent={isMissing && rows.length > 0 ? state : null}
        ListEmptyComponent={state}
        ListFooterComponent={
          history === 'failed' && !isMissing ? (
            <LinkButton label={t('加载失败,点击重试')} onPress={() => reload(convId)} />
          ) : null
        }
      />
      {history !== 'failed' && <OlderMessages {...older} />}
      {newCount > 0 && <NewBelow count={newCount} onPress={goToEnd} />}
    </>
  )
}

/**
 * Calls the action on the current store without subscribing to it, and drops the promise because
 * the press handlers do not wait for it.
 */
const reload = (convId: number) => void useChat.getState().loadHistory(convId)

/** Shown without any messages: the loading, empty or error state. */
function HistoryNote({ convId, history }: { convId: number; history: ChatFields['history'] }) {
  const t = useT()
  switch (history) {
    case 'loading':
      return <Spinner />
    case 'failed':
      return <ErrorState onRetry={() => reload(convId)} />
    case 'closed':
      return <EmptyState text={t('你已不在该会话中')} />
    // With a ready history the list header is null, so this invitation appears only when there are
    // no rows at all.
    case 'ready':
      return <EmptyState text={t('发条消息打个招呼吧')} />
  }
}

type Older = { status: 'idle' | 'loading' | 'failed'; load: () => void }

/**
 * Tracks the loading of earlier messages. A falsy result of loadMore sets 'failed', and
 * OlderMessages then offers a link that calls the same load again; a truthy one returns to 'idle',
 * which hides the note.
 */
function useOlderMessages(convId: number): Older {
  const [status, setStatus] = useState<Older['status']>('idle')

  async function load() {
    setStatus('loading')
    const isDone = await useChat.getState().loadMore(convId)
    setStatus(isDone ? 'idle' : 'failed')
  }

  return { status, load: () => void load() }
}

/** The number of new messages while the user has scrolled up. */
function NewBelow({ count, onPress }: { count: number; onPress: () => void }) {
  const t = useT()
  return (
    <Touch hitSlop={6} onPress={onPress} style={styles.below}>
      <Text style={{ color: color.onPrimary, fontSize: 13, fontWeight: '700' }}>
        {fmtT(t('{n} 条新消息'), { n: count })}
      </Text>
      <Icon name="chevron-down" size={16} color={color.onPrimary} />
    </Touch>
  )
}

/** Shown above the list, because an additional row would make it jump. */
function OlderMessages({ status, load }: Older) {
  const t = useT()
  // At rest nothing is rendered, so the floating box covers no messages.
  if (status === 'idle') return null
  return (
    <View style={styles.older}>
      {status === 'loading' ? (
        <ActivityIndicator color={color.primary} style={styles.spinner} />
      ) : (
        <LinkButton label={t('加载失败,点击重试')} onPress={load} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  older: {
    position: 'absolute',
    top: 8,
    alignSelf: 'center',
    borderRadius: 20,
    paddingHorizontal: 14,
    backgroundColor: color.surface,
  },
  spinner: { height: 40 },
  below: {
    ...inRow,
    position: 'absolute',
    bottom: 10,
    alignSelf: 'center',
    gap: 4,
    height: 34,
    paddingHorizontal: 14,
    borderRadius: 17,
    backgroundColor: color.primaryH,
  },
})

/** Returns the last message that the other person in a direct chat has read. */
function useReadSeq(convId: number, group: boolean, myId: number): number {
  // A group gives undefined here and thus 0 below, which is why no read note appears in groups.
  // The own mark also counts as 0: with myId 3 and marks { 3: 12, 9: 7 } the result is 7. Object
  // keys are strings, so they are converted before the comparison.
  const marks = useChat(({ peerRead }) => (group ? undefined : peerRead[convId]))
  return Math.max(
    0,
    ...Object.entries(marks ?? {}).map(([userId, seq]) => (Number(userId) === myId ? 0 : seq)),
  )
}
