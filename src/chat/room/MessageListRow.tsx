/*
 * Draws one message with an optional time label above it, and ties the list's shared callbacks to
 * that message. The list passes one taps object for all rows; the row wraps some of its callbacks
 * in closures over its own message and hands the rest through to the bubble.
 */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import type { ChatMessage } from '../store/records'
import { MessageBubble, type MessageBubbleProps } from './MessageBubble'
import type { ContentTaps } from './MessageContent'
import type { RoomTaps } from './useRoomTaps'

/** Stable callbacks, so that a row renders only when its message changes. */
export type RowTaps = Pick<RoomTaps, 'openProfile' | 'openMyProfile' | 'retry'> &
  ContentTaps &
  Pick<MessageBubbleProps, 'onImageTap' | 'onVideoTap' | 'onFileTap'> & {
    openMenu(message: ChatMessage, pageY?: number): void
    toggle(message: ChatMessage): void
  }

/**
 * Leaves out msg and everything starting with "on", because the row supplies these itself from
 * message and taps.
 */
type Props = Omit<MessageBubbleProps, 'msg' | `on${string}`> & {
  message: ChatMessage
  time: string | null
  /** Opens the sender's profile, if there is one. */
  senderHandle?: string | null
  /** The live rooms of this group, after loading. */
  liveCodes?: ReadonlySet<string>
  taps: RowTaps
}

/**
 * memo compares props by reference, so taps and liveCodes must keep their identity between renders
 * of the list, or every row renders again.
 */
export const MessageListRow = memo(function MessageListRow(props: Props) {
  const { message, time, senderHandle, liveCodes, taps, ...look } = props
  // Without a handle, another person's avatar gets no press handler, since openProfile needs the
  // handle.
  const openAvatar = look.isMine
    ? taps.openMyProfile
    : senderHandle
      ? () => taps.openProfile(message.senderId, senderHandle)
      : undefined

  return (
    <View>
      {!!time && (
        <View style={styles.time}>
          <Text style={{ color: color.muted, fontSize: 11 }}>{time}</Text>
        </View>
      )}
      <MessageBubble
        {...look}
        {...taps}
        msg={message}
        onToggleSelect={() => taps.toggle(message)}
        onLongPress={({ nativeEvent }) => taps.openMenu(message, nativeEvent.pageY)}
        onAvatarPress={openAvatar}
        liveEnded={(code) => !!liveCodes && !liveCodes.has(code)}
        onRetry={() => taps.retry(message)}
      />
    </View>
  )
})

const styles = StyleSheet.create({
  time: {
    alignSelf: 'center',
    borderRadius: 10,
    paddingHorizontal: 9,
    paddingVertical: 3,
    marginTop: 10,
    marginBottom: 4,
    backgroundColor: color.surface2,
  },
})
