import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import type { RedpacketCardPayload } from '../../redpacket/packets/cardPayload'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import type { ChatMessage } from '../store/records'
import { MessageBubble } from './MessageBubble'
import type { RoomTaps } from './useRoomTaps'

/** The same functions at every drawing, so that a row is drawn only when its message changes. */
export type RowTaps = Pick<
  RoomTaps,
  'openProfile' | 'openMyProfile' | 'openToken' | 'openContact' | 'openLive' | 'openGroup' | 'retry'
> & {
  openMenu(message: ChatMessage, pageY?: number): void
  toggle(message: ChatMessage): void
  viewImage(url: string, thumb?: string): void
  viewVideo(url: string): void
  openFile(url: string, name?: string): void
  openRedpacket(payload: RedpacketCardPayload): void
}

type Props = {
  message: ChatMessage
  time: string | null
  mine: boolean
  showSender: boolean
  senderName?: string | null
  senderAvatar?: string | null
  /** Without one the avatar leads nowhere. */
  senderHandle?: string | null
  note?: string
  selecting: boolean
  selected: boolean
  /** The live rooms that run in this group; absent when nobody can tell. */
  liveCodes?: ReadonlySet<string>
  taps: RowTaps
}

export const MessageListRow = memo(function MessageListRow(props: Props) {
  const { message, time, mine, senderHandle, liveCodes, taps } = props
  const openAvatar = mine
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
        msg={message}
        mine={mine}
        showSender={props.showSender}
        senderName={props.senderName}
        senderAvatar={props.senderAvatar}
        note={props.note}
        selecting={props.selecting}
        selected={props.selected}
        onToggleSelect={() => taps.toggle(message)}
        onLongPress={({ nativeEvent }) => taps.openMenu(message, nativeEvent.pageY)}
        onAvatarPress={openAvatar}
        onImageTap={taps.viewImage}
        onVideoTap={taps.viewVideo}
        onFileTap={taps.openFile}
        onTokenTap={taps.openToken}
        onContactTap={taps.openContact}
        onLiveTap={taps.openLive}
        onGroupTap={taps.openGroup}
        onRedpacketTap={taps.openRedpacket}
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
