/*
 * Renders one entry of a chat: a notice for hidden or withdrawn messages, a pill for system lines,
 * or a row with avatar, bubble and sending state. MessageBubble makes that choice, Row lays out
 * the sides and the selection mode, and BubbleLine wraps MessageContent with quote, tail and press
 * handling. Selection, retries and media taps are reported through the props, not stored here.
 * During a selection the avatar and the bubble are disabled, so that a touch on them reaches the
 * row.
 */
import { type GestureResponderEvent, Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { liveInvitation } from '../../links/productLinks'
import { openSmartLink } from '../../links/smartLinks'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { OneLine, Text } from '../../ui/Text'
import { Tick } from '../../ui/Tick'
import { Touch } from '../../ui/Touch'
import { color, disc, inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { bodyFields } from '../store/bodyFields'
import type { ChatMessage, FileBody, ImageBody, QuotedMessage } from '../store/records'
import { type ContentTaps, isCard, MessageContent } from './MessageContent'
import { previewText } from './previewText'

/**
 * The callbacks of ContentTaps reach MessageContent because Row and BubbleLine spread their props,
 * so a new one needs no change in between.
 */
export type MessageBubbleProps = ContentTaps & {
  msg: ChatMessage
  isMine: boolean
  /** Shows the name above the bubble. */
  showSender?: boolean
  senderName?: string | null
  senderAvatar?: string | null
  /** A text below the bubble, such as "Read". */
  note?: string
  onLongPress?(event: GestureResponderEvent): void
  onAvatarPress?(): void
  onImageTap?(url: string, thumb?: string): void
  onVideoTap?(url: string): void
  onFileTap?(url: string, name?: string): void
  /**
   * Offered only on the user's own failed messages; one that is merely pending gets no retry.
   */
  onRetry?(): void
  /** True during a selection: a tap anywhere on the row toggles this message. */
  selecting?: boolean
  selected?: boolean
  onToggleSelect?(): void
}

/** A message in the list. All taps go to the room. */
export function MessageBubble(props: MessageBubbleProps) {
  const t = useT()
  const { msg, isMine } = props
  // The order matters: moderated wins over the type, and a recall with removed set must be tested
  // before the general recall, which would otherwise say that the sender withdrew the message.
  if (msg.moderated) return <Notice text={t('该消息因举报已被隐藏')} />
  if (msg.type === 'recall' && msg.removed) return <Notice text={t('该消息已被管理员移除')} />
  if (msg.type === 'recall') {
    return <Notice text={t(isMine ? '你撤回了一条消息' : '对方撤回了一条消息')} />
  }
  if (msg.type === 'system') return <SystemLine text={msg.body ?? ''} />
  return <Row {...props} />
}

function Notice({ text }: { text: string }) {
  return <Text style={styles.notice}>{text}</Text>
}

function SystemLine({ text }: { text: string }) {
  const t = useT()
  // Without an invitation the text stays plain. Otherwise the whole pill opens the invitation, and
  // filter drops an empty rest so that the line does not begin with a separator.
  const invitation = liveInvitation(text)
  if (!invitation) {
    return (
      <View style={[styles.pill, { backgroundColor: color.surface2 }]}>
        <Text style={[styles.pillText, { color: color.muted }]}>{text}</Text>
      </View>
    )
  }
  return (
    <Touch
      onPress={() => openSmartLink(invitation.url)}
      style={[styles.pill, { backgroundColor: tc.sellTint }]}
    >
      <View style={styles.liveDot} />
      <Text style={[styles.pillText, { color: tc.sellOnTint }]}>
        {[invitation.rest, t('进入直播间')].filter(Boolean).join(' · ')}
      </Text>
    </Touch>
  )
}

function Row(props: MessageBubbleProps) {
  const t = useT()
  const { msg, isMine, senderName, senderAvatar, onAvatarPress, note, selecting, selected } = props
  // Built once and placed before or after the column, depending on isMine. Without a callback it
  // is disabled and has no button role.
  const avatar = (
    <Pressable
      role={onAvatarPress && 'button'}
      aria-label={senderName ?? undefined}
      disabled={!onAvatarPress || selecting}
      onPress={onAvatarPress}
    >
      <PersonAvatar person={{ userId: msg.senderId, avatarUrl: senderAvatar }} size={36} />
    </Pressable>
  )
  const pieces = (
    <>
      {selecting && <CheckBox checked={!!selected} isMine={isMine} />}
      {!isMine && avatar}
      <View style={[styles.column, { alignItems: isMine ? 'flex-end' : 'flex-start' }]}>
        {props.showSender && <OneLine style={styles.sender}>{senderName || t('用户')}</OneLine>}
        <BubbleLine {...props} />
        {!!note && <Text style={styles.note}>{note}</Text>}
      </View>
      {isMine && avatar}
    </>
  )
  const row = [styles.row, { justifyContent: isMine ? 'flex-end' : 'flex-start' } as const]
  // Outside a selection the row is a plain View, so a tap beside the bubble does nothing. During
  // one the whole row acts as a checkbox.
  if (!selecting) return <View style={row}>{pieces}</View>
  return (
    <Pressable
      role="checkbox"
      aria-checked={!!selected}
      onPress={props.onToggleSelect}
      style={[row, selected && { backgroundColor: color.primaryTint }]}
    >
      {pieces}
    </Pressable>
  )
}

/** All check boxes are in one column, on the same side. */
function CheckBox({ checked, isMine }: { checked: boolean; isMine: boolean }) {
  // The auto margin takes up the free space after the box. On the user's own rows it therefore
  // stays at the start while bubble and avatar go to the end; other rows begin at the start
  // anyway.
  return (
    <View style={[styles.checkPlace, isMine && { marginEnd: 'auto' }]}>
      <Tick round on={checked} />
    </View>
  )
}

/** The bubble, with its sending state before it. */
function BubbleLine(props: MessageBubbleProps) {
  const { msg, isMine, selecting } = props
  const card = isCard(msg.type)
  // Cleared for the content too: below it is passed after the spread, so it overrides the callback
  // in props.
  const onLongPress = selecting ? undefined : props.onLongPress
  // Bubble and tail must share this colour, or the inner half of the tail would show on the
  // bubble.
  const back = isMine ? color.blueInk : color.surface

  return (
    <View style={styles.line}>
      {isMine && (msg.failed || msg.pending) && (
        <SendingMark failReason={msg.failReason} onPress={msg.failed ? props.onRetry : undefined} />
      )}
      <Pressable
        // During a selection the row handles all touches.
        disabled={selecting}
        onPress={mediaTap(props)}
        onLongPress={onLongPress}
        delayLongPress={300}
        style={({ pressed }) => [
          { flexShrink: 1, opacity: pressed ? 0.9 : 1 },
          !card && [styles.bubble, { backgroundColor: back }],
        ]}
      >
        {!card && (
          <View
            style={[styles.tail, { backgroundColor: back }, isMine ? { end: -4 } : { start: -4 }]}
          />
        )}
        {!card && msg.replyTo && <Quote quoted={msg.replyTo} isMine={isMine} />}
        <MessageContent {...props} onLongPress={onLongPress} />
      </Pressable>
    </View>
  )
}

/** Without a reason the message is resent automatically. */
function SendingMark({ failReason, onPress }: { failReason?: string; onPress?: () => void }) {
  // The look depends on failReason, the tap on onPress. A failed message without a reason thus
  // looks like a pending one, but can still be tapped if there is an onRetry.
  const t = useT()
  return (
    <Touch
      aria-label={t(failReason ? '重试' : '还没有发出')}
      disabled={!onPress}
      hitSlop={8}
      onPress={onPress}
      style={failReason && styles.failed}
    >
      {failReason ? <Text style={styles.failedMark}>!</Text> : <View style={styles.pending} />}
    </Touch>
  )
}

/** Returns the callback for a tap on a picture, video or file. */
function mediaTap({ msg, onImageTap, onVideoTap, onFileTap }: MessageBubbleProps) {
  // For other types the bubble itself has no tap action; a contact card, for example, gets its own
  // from MessageContent.
  if (msg.type !== 'image' && msg.type !== 'video' && msg.type !== 'file') return undefined
  const { url, thumb, name } = bodyFields<'file'>(msg) as Partial<FileBody & ImageBody>
  // Without a url there is nothing to open. MessageContent shows such a picture or video as text.
  if (!url) return undefined
  if (msg.type === 'image') return () => onImageTap?.(url, thumb)
  return msg.type === 'video' ? () => onVideoTap?.(url) : () => onFileTap?.(url, name)
}

function Quote({ quoted, isMine }: { quoted: QuotedMessage; isMine: boolean }) {
  const t = useT()
  // The user's own bubble is coloured, so its quote lays translucent white and black over that
  // colour, while other quotes use solid theme colours.
  const tone = isMine ? color.onPrimary : color.muted
  return (
    <View
      style={[
        styles.quote,
        {
          borderStartColor: isMine ? 'rgba(255,255,255,0.7)' : color.primary,
          backgroundColor: isMine ? 'rgba(0,0,0,0.16)' : color.surface2,
        },
      ]}
    >
      <OneLine style={[styles.quoteSender, { color: tone }]}>{quoted.sender || t('引用')}</OneLine>
      <OneLine style={[styles.quoteText, { color: tone }]}>{previewText(quoted.text, t)}</OneLine>
    </View>
  )
}

/**
 * The tail is 10 wide and offset by -4, so its centre lies 1 inside the bubble's edge; turned by
 * 45 degrees, a corner sticks out by about 6. Both it and the quote's border use start and end, so
 * they change sides with the reading direction.
 */
const styles = StyleSheet.create({
  notice: {
    fontSize: 12,
    textAlign: 'center',
    paddingVertical: 6,
    paddingHorizontal: 24,
    color: color.muted,
  },
  pill: {
    ...inRow,
    alignSelf: 'center',
    gap: 6,
    maxWidth: '86%',
    marginVertical: 3,
    paddingVertical: 5,
    paddingHorizontal: 11,
    borderRadius: 12,
  },
  pillText: { flexShrink: 1, minWidth: 0, fontSize: 12, lineHeight: 17, textAlign: 'center' },
  liveDot: { width: 6, height: 6, borderRadius: 3, backgroundColor: color.red },
  row: { flexDirection: 'row', gap: 9, paddingHorizontal: 12, paddingVertical: 6 },
  column: { maxWidth: '74%', flexShrink: 1 },
  sender: { fontSize: 12, marginBottom: 4, color: color.muted },
  note: { fontSize: 11, marginTop: 3, color: color.muted },
  checkPlace: { justifyContent: 'center' },
  line: { ...inRow, gap: 7, maxWidth: '100%' },
  failed: { ...disc(20), backgroundColor: color.redInk },
  failedMark: { color: '#fff', fontSize: 13, lineHeight: 17, fontWeight: '700' },
  pending: { width: 12, height: 12, borderRadius: 6, borderWidth: 1.5, borderColor: color.faint },
  bubble: { borderRadius: 14, paddingHorizontal: 12, paddingVertical: 8 },
  tail: {
    position: 'absolute',
    top: 13,
    width: 10,
    height: 10,
    borderRadius: 2,
    transform: [{ rotate: '45deg' }],
  },
  quote: {
    borderStartWidth: 3,
    borderRadius: 6,
    paddingHorizontal: 8,
    paddingVertical: 5,
    marginBottom: 6,
  },
  quoteSender: { fontSize: 12, fontWeight: '600' },
  quoteText: { fontSize: 12, marginTop: 1 },
})
