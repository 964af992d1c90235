import { type GestureResponderEvent, Pressable, StyleSheet, View } from 'react-native'
import { openSmartLink } from '../../app/links/smartLinks'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import type { ChatMessage, FileBody, ImageBody, QuotedMessage } from '../store/records'
import { bodyFields } from './bodyFields'
import { ChatAvatar } from './ChatAvatar'
import { type ContentTaps, isCard, MessageContent } from './MessageContent'
import { previewText } from './previewText'
import { liveInvitation } from './productLinks'

export type MessageBubbleProps = ContentTaps & {
  msg: ChatMessage
  mine: boolean
  /** The name stands above the bubble. */
  showSender?: boolean
  senderName?: string | null
  senderAvatar?: string | null
  /** Such as that the other one has read it; stands under the bubble. */
  note?: string
  onLongPress?(event: GestureResponderEvent): void
  onAvatarPress?(): void
  onImageTap?(url: string, thumb?: string): void
  onVideoTap?(url: string): void
  onFileTap?(url: string, name?: string): void
  onRetry?(): void
  /** Messages are being selected: a tap anywhere on the row toggles this one. */
  selecting?: boolean
  selected?: boolean
  onToggleSelect?(): void
}

/** One message as its reader sees it. It owns nothing: taps go to the room. */
export function MessageBubble(props: MessageBubbleProps) {
  const t = useT()
  const { msg, mine } = props
  if (msg.moderated) return <Notice text={t('该消息因举报已被隐藏')} />
  if (msg.type === 'recall') {
    return <Notice text={t(mine ? '你撤回了一条消息' : '对方撤回了一条消息')} />
  }
  if (msg.type === 'system') return <SystemLine text={msg.body ?? ''} />
  return <Row {...props} />
}

function Notice({ text }: { text: string }) {
  const styles = useThemedStyles(makeStyles)
  return <Text style={styles.notice}>{text}</Text>
}

function SystemLine({ text }: { text: string }) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const invitation = liveInvitation(text)
  if (!invitation) {
    return (
      <View style={styles.pill}>
        <Text style={styles.pillText}>{text}</Text>
      </View>
    )
  }
  return (
    <Pressable
      role="button"
      onPress={() => openSmartLink(invitation.url)}
      style={[styles.pill, styles.livePill]}
    >
      <View style={styles.liveDot} />
      <Text style={[styles.pillText, styles.liveText]}>
        {[invitation.rest, t('进入直播间')].filter(Boolean).join(' · ')}
      </Text>
    </Pressable>
  )
}

function Row(props: MessageBubbleProps) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const { mine, senderName, senderAvatar, onAvatarPress, note, selecting, selected } = props
  const avatar = (
    <Pressable
      role={onAvatarPress && 'button'}
      aria-label={senderName ?? undefined}
      disabled={!onAvatarPress || selecting}
      onPress={onAvatarPress}
    >
      <ChatAvatar name={senderName} url={senderAvatar} size={36} square />
    </Pressable>
  )
  const pieces = (
    <>
      {selecting && <CheckBox checked={!!selected} apart={mine} />}
      {!mine && avatar}
      <View style={[styles.column, mine && styles.ownColumn]}>
        {props.showSender && (
          <Text numberOfLines={1} style={styles.sender}>
            {senderName || t('用户')}
          </Text>
        )}
        <BubbleLine {...props} />
        {!!note && <Text style={styles.note}>{note}</Text>}
      </View>
      {mine && avatar}
    </>
  )
  const row = [styles.row, mine && styles.ownRow]
  if (!selecting) return <View style={row}>{pieces}</View>
  return (
    <Pressable
      role="checkbox"
      aria-checked={!!selected}
      onPress={props.onToggleSelect}
      style={[row, selected && styles.chosenRow]}
    >
      {pieces}
    </Pressable>
  )
}

/** All stand in one column, whichever side the bubble is on. */
function CheckBox({ checked, apart }: { checked: boolean; apart: boolean }) {
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={[styles.checkPlace, apart && styles.apart]}>
      <View style={[styles.check, checked && styles.checked]}>
        {checked && <Text style={styles.tick}>✓</Text>}
      </View>
    </View>
  )
}

/** The bubble, and before it what became of sending it. */
function BubbleLine(props: MessageBubbleProps) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const { msg, mine, selecting } = props
  const card = isCard(msg.type)
  const onLongPress = selecting ? undefined : props.onLongPress

  return (
    <View style={styles.line}>
      {mine && msg.failed && (
        <Pressable
          role="button"
          aria-label={t('重试')}
          hitSlop={8}
          onPress={props.onRetry}
          style={styles.failed}
        >
          <Text style={styles.failedMark}>!</Text>
        </Pressable>
      )}
      {mine && msg.pending && !msg.failed && <View style={styles.pending} />}
      <Pressable
        // While selecting, touches pass to the row.
        disabled={selecting}
        onPress={mediaTap(props)}
        onLongPress={onLongPress}
        delayLongPress={300}
        style={({ pressed }) => [
          styles.content,
          !card && [styles.bubble, mine && styles.own],
          pressed && styles.pressed,
        ]}
      >
        {!card && (
          <View style={[styles.tail, mine ? [styles.own, styles.ownTail] : styles.otherTail]} />
        )}
        {!card && msg.replyTo && <Quote quoted={msg.replyTo} mine={mine} />}
        <MessageContent {...props} onLongPress={onLongPress} />
      </Pressable>
    </View>
  )
}

/** Pictures, videos and files have no controls of their own. */
function mediaTap({ msg, onImageTap, onVideoTap, onFileTap }: MessageBubbleProps) {
  if (msg.type !== 'image' && msg.type !== 'video' && msg.type !== 'file') return undefined
  const { url, thumb, name } = bodyFields<'file'>(msg) as Partial<FileBody & ImageBody>
  if (!url) return undefined
  if (msg.type === 'image') return () => onImageTap?.(url, thumb)
  return msg.type === 'video' ? () => onVideoTap?.(url) : () => onFileTap?.(url, name)
}

function Quote({ quoted, mine }: { quoted: QuotedMessage; mine: boolean }) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={[styles.quote, mine && styles.ownQuote]}>
      <Text numberOfLines={1} style={[styles.quoteSender, mine && styles.ownQuoteText]}>
        {quoted.sender || t('引用')}
      </Text>
      <Text numberOfLines={1} style={[styles.quoteText, mine && styles.ownQuoteText]}>
        {previewText(quoted.text, t)}
      </Text>
    </View>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    notice: {
      color: color.faint,
      fontSize: 12,
      textAlign: 'center',
      paddingVertical: 6,
      paddingHorizontal: 24,
    },
    pill: {
      flexDirection: 'row',
      alignItems: 'center',
      alignSelf: 'center',
      gap: 6,
      maxWidth: '86%',
      marginVertical: 6,
      paddingVertical: 5,
      paddingHorizontal: 11,
      borderRadius: 12,
      backgroundColor: color.surface2,
    },
    livePill: { backgroundColor: 'rgba(255,77,94,0.12)' },
    pillText: {
      color: color.muted,
      flexShrink: 1,
      fontSize: 12,
      lineHeight: 17,
      textAlign: 'center',
    },
    liveText: { color: color.red },
    liveDot: { width: 6, height: 6, borderRadius: 3, backgroundColor: color.red },
    row: { flexDirection: 'row', gap: 9, paddingHorizontal: 12, paddingVertical: 6 },
    ownRow: { justifyContent: 'flex-end' },
    chosenRow: { backgroundColor: color.primaryTint },
    column: { alignItems: 'flex-start', maxWidth: '74%', flexShrink: 1 },
    ownColumn: { alignItems: 'flex-end' },
    sender: { color: color.muted, fontSize: 12, marginBottom: 4 },
    note: { color: color.faint, fontSize: 11, marginTop: 3 },
    checkPlace: { justifyContent: 'center' },
    apart: { marginEnd: 'auto' },
    check: {
      width: 22,
      height: 22,
      borderRadius: 11,
      borderWidth: 1.5,
      borderColor: color.faint,
      alignItems: 'center',
      justifyContent: 'center',
    },
    checked: { borderColor: color.primary, backgroundColor: color.primary },
    tick: { color: '#fff', fontSize: 13, lineHeight: 17, fontWeight: '700' },
    line: { flexDirection: 'row', alignItems: 'center', gap: 7, maxWidth: '100%' },
    failed: {
      width: 20,
      height: 20,
      borderRadius: 10,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: color.red,
    },
    failedMark: { color: '#fff', fontSize: 13, lineHeight: 17, fontWeight: '700' },
    pending: { width: 12, height: 12, borderRadius: 6, borderWidth: 1.5, borderColor: color.faint },
    content: { flexShrink: 1 },
    pressed: { opacity: 0.9 },
    bubble: {
      borderRadius: 14,
      paddingHorizontal: 12,
      paddingVertical: 8,
      backgroundColor: color.surface,
    },
    tail: {
      position: 'absolute',
      top: 13,
      width: 10,
      height: 10,
      borderRadius: 2,
      transform: [{ rotate: '45deg' }],
      backgroundColor: color.surface,
    },
    ownTail: { end: -4 },
    otherTail: { start: -4 },
    /** The bubble and its tail. */
    own: { backgroundColor: color.primary },
    quote: {
      borderStartWidth: 3,
      borderStartColor: color.primary,
      backgroundColor: color.surface2,
      borderRadius: 6,
      paddingHorizontal: 8,
      paddingVertical: 5,
      marginBottom: 6,
    },
    ownQuote: {
      borderStartColor: 'rgba(255,255,255,0.7)',
      backgroundColor: 'rgba(255,255,255,0.16)',
    },
    quoteSender: { color: color.muted, fontSize: 12, fontWeight: '600' },
    quoteText: { color: color.muted, fontSize: 12, marginTop: 1 },
    ownQuoteText: { color: color.onPrimary },
  })
