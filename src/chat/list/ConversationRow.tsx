/*
 * Draws one chat of the list with its picture, name, time, preview and unread state. The row works
 * from the conversation it is given, while Preview also follows the stored messages and the draft
 * of that chat. A failed message or a new draft therefore changes the preview even if the
 * conversation object stays the same. Pressing the row opens the room with the title and type
 * already known.
 */
import { useNavigation } from '@react-navigation/native'
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { fmtTime } from '../../format/times'
import { fmtT, useT } from '../../i18n/i18n'
import { CountBadge } from '../../ui/CountBadge'
import { Icon } from '../../ui/Icon'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow } from '../../ui/theme'
import { useToday } from '../../ui/useNow'
import { useDrafts } from '../compose/drafts'
import { ChatAvatar } from '../room/ChatAvatar'
import { previewText } from '../room/previewText'
import { type Conversation, previewOf } from '../store/records'
import { useChat } from '../store/useChat'

/** Memoised, so that it renders only when its own chat changes. */
export const ConversationRow = memo(({ conversation }: { conversation: Conversation }) => {
  const t = useT()
  const { navigate } = useNavigation()
  // The row follows the date as well, since the text of the time depends on it; memo does not hold
  // back updates from hooks.
  const today = useToday()
  // A muted chat with unread messages gets a dot without a number. Otherwise the count goes to the
  // badge.
  const { convId, type, title, avatarUrl, peer, muted, unread, lastMsgAt } = conversation
  const isGroup = type === 'group'

  return (
    <Touch
      onPress={() => navigate('ChatRoom', { convId, title: title ?? undefined, type })}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <ChatAvatar size={48} url={avatarUrl} person={isGroup ? undefined : (peer ?? {})} />
      <View style={styles.words}>
        <View style={styles.line}>
          <OneLine style={styles.name}>{title || t(isGroup ? '群聊' : '聊天')}</OneLine>
          {muted && (
            <View role="img" aria-label={t('消息免打扰')}>
              <Icon name="bell-off" size={14} color={color.faint} />
            </View>
          )}
          <Text style={styles.time}>{fmtTime(lastMsgAt, today)}</Text>
        </View>
        <View style={styles.line}>
          <Preview conversation={conversation} />
          {muted && unread > 0 ? <View style={styles.dot} /> : <CountBadge count={unread} />}
        </View>
      </View>
    </Touch>
  )
})

/** Shows an unsent message, or else the draft, or else the last message. */
function Preview({ conversation }: { conversation: Conversation }) {
  const t = useT()
  const { convId, lastMsgPreview, lastMsgSender: name } = conversation
  // Finds the newest failed message and returns the stored object itself rather than a copy, so
  // the result stays the same while that message does.
  const unsent = useChat(({ msgs }) => msgs[convId]?.findLast(({ failed }) => failed))
  // Looks at all messages of the chat, not just the one shown. A single one with a reason is
  // enough for the red "!"; otherwise the mark is "○".
  const hasFailed = useChat(({ msgs }) => msgs[convId]?.some(({ failReason }) => failReason))
  // A draft of nothing but spaces becomes empty, and the last message is shown instead.
  const draft = useDrafts((drafts) => drafts[convId])?.trim()
  // The sender is put before the text only for the last message, and only if both are present.
  const text = previewText(unsent ? previewOf(unsent) : lastMsgPreview, t)
  return (
    <OneLine style={styles.preview}>
      {unsent ? (
        <>
          <Text
            aria-label={t(hasFailed ? '发送失败' : '还没有发出')}
            style={hasFailed && styles.mark}
          >
            {hasFailed ? '! ' : '○ '}
          </Text>
          {text}
        </>
      ) : draft ? (
        <>
          <Text style={styles.mark}>{`${t('草稿:')} `}</Text>
          {draft}
        </>
      ) : name && text ? (
        fmtT(t('{name}:{text}'), { name, text })
      ) : (
        text
      )}
    </OneLine>
  )
}

/**
 * The automatic margin pushes the time to the end of the line, and a long name shrinks to leave
 * room for it.
 */
const styles = StyleSheet.create({
  row: {
    ...inRow,
    gap: 12,
    paddingHorizontal: 16,
    paddingVertical: 11,
    backgroundColor: color.surface,
  },
  pressed: { backgroundColor: color.surface2 },
  words: { flex: 1, gap: 4 },
  line: { ...inRow, gap: 6, minHeight: 18 },
  name: { flexShrink: 1, fontSize: 15, fontWeight: '600', color: color.text },
  time: { marginStart: 'auto', fontSize: 12, color: color.muted },
  mark: { fontWeight: '600', color: color.redInk },
  preview: { flex: 1, fontSize: 14, color: color.muted },
  dot: { width: 9, height: 9, borderRadius: 5, backgroundColor: color.faint },
})
