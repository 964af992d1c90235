import { FlashList, type FlashListRef } from '@shopify/flash-list'
import { useEffect, useMemo, useRef } from 'react'
import { useT } from '../../i18n/i18n'
import { Note } from '../../ui/Note'
import type { ChatMessage, GroupLive } from '../store/records'
import { useChat } from '../store/useChat'
import { MessageListRow, type RowTaps } from './MessageListRow'
import { type MessageRow, messageRows } from './messageRows'
import { useFollowEnd } from './useFollowEnd'
import type { Person } from './useRoomData'

type Props = {
  convId: number
  group: boolean
  myId: number
  loaded: boolean
  senderOf(senderId: number): Person
  lives?: GroupLive[]
  selecting: boolean
  isSelected(message: ChatMessage): boolean
  taps: RowTaps
}

const NONE: ChatMessage[] = []

export function MessageList(props: Props) {
  const { convId, group, myId, loaded, senderOf, lives, selecting, isSelected, taps } = props
  const t = useT()
  const list = useRef<FlashListRef<MessageRow>>(null)
  const { goToEnd, watch } = useFollowEnd(list)
  const messages = useChat(({ msgs }) => msgs[convId]) ?? NONE
  const blockedIds = useChat((chat) => chat.blockedIds)
  const rows = useMemo(
    () => messageRows(messages, { group, myId, blockedIds }, t),
    [messages, group, myId, blockedIds, t],
  )
  const liveCodes = useMemo(
    () => group && lives && new Set(lives.map(({ code }) => code)),
    [group, lives],
  )
  const readSeq = useReadSeq(convId, group, myId)
  const lastRead = rows.findLast(({ message }) => message.senderId === myId && message.seq)

  // Whoever writes wants to see it, however far up they were reading.
  const newest = rows.at(-1)
  const ownNewestKey = newest?.message.senderId === myId ? newest.key : null
  useEffect(() => {
    if (ownNewestKey) goToEnd()
  }, [ownNewestKey])

  return (
    <FlashList
      ref={list}
      data={rows}
      keyExtractor={({ key }) => key}
      getItemType={({ message }) => message.type}
      renderItem={({ item: { key, message, time } }) => {
        const sender = senderOf(message.senderId)
        const mine = message.senderId === myId
        const read = key === lastRead?.key && (message.seq ?? 0) <= readSeq
        return (
          <MessageListRow
            message={message}
            time={time}
            mine={mine}
            showSender={group && !mine}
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
      onStartReached={() => void useChat.getState().loadMore(convId)}
      onStartReachedThreshold={0.4}
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={{ paddingBottom: 8 }}
      ListEmptyComponent={loaded ? <Note text={t('发条消息打个招呼吧')} /> : null}
    />
  )
}

/** How far the other one of a direct chat has read. */
function useReadSeq(convId: number, group: boolean, myId: number): number {
  const marks = useChat(({ peerRead }) => (group ? undefined : peerRead[convId]))
  return Math.max(
    0,
    ...Object.entries(marks ?? {}).map(([userId, seq]) => (Number(userId) === myId ? 0 : seq)),
  )
}
