/*
 * Places the chat beside a scrolling column of seats, inside an area that turns taps into
 * reactions. Messages and seats come from the useLive store. Presses on a message, seat or packet
 * go up to the parent, while loading older messages, resending and reacting go straight to store
 * actions.
 */
import { useEffect, useMemo, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { LiveSeat } from '../../api/live'
import { useChat } from '../../chat/store/useChat'
import type { RedpacketCardPayload } from '../../redpacket/packets/cardPayload'
import { withoutRepeatedNotices } from '../store/messages'
import type { LiveMessage } from '../store/records'
import { DanmakuList } from '../ui/DanmakuList'
import type { LiveRedpacket } from '../ui/readPacket'
import { SpeakerRail } from '../ui/SpeakerRail'
import { useLive } from '../useLive'
import { getLiveVoice } from '../voice/voiceEngine'
import { TapToReact } from './TapToReact'
import { useAttempt } from './useAttempt'
import { useMyId } from './useMe'

type Props = {
  /**
   * Asked before a reaction is sent; LiveRoom answers false when the tap was needed to close the
   * keyboard.
   */
  shouldReact: () => boolean
  onSeat: (seat: LiveSeat) => void
  onMessage: (message: LiveMessage) => void
  onLivePacket: (packet: LiveRedpacket) => void
  onPacket: (packet: RedpacketCardPayload) => void
}

/** The chat and the seats. A tap beside them sends a reaction. */
export function RoomArea(props: Props) {
  const myId = useMyId()
  const attempt = useAttempt()
  const blocked = useChat((chat) => chat.blockedIds)
  const messages = useLive((live) => live.messages)
  // Actions are taken without a subscription, so only the selectors above redraw this component.
  const { sendReaction, loadMore, resend } = useLive.getState()
  // Blocking is applied on display, so it also hides messages that arrived earlier, and unblocking
  // brings them back. Blocked authors are removed before repeated notices are dropped. The memo
  // avoids repeating both passes when something else causes a redraw.
  const shown = useMemo(
    () => withoutRepeatedNotices(messages.filter(({ userId }) => !blocked.includes(userId))),
    [messages, blocked],
  )

  return (
    <TapToReact style={styles.area} shouldReact={props.shouldReact} onReact={sendReaction}>
      <View style={{ flex: 1 }}>
        <DanmakuList
          messages={shown}
          myId={myId}
          onOlder={loadMore}
          onTapFailed={(line) => void attempt(resend(line))}
          onLongPressMsg={props.onMessage}
          onTapRedpacket={props.onLivePacket}
          onTapSocialRp={props.onPacket}
        />
      </View>
      <ScrollView
        showsVerticalScrollIndicator={false}
        style={styles.rail}
        contentContainerStyle={styles.seats}
      >
        <Seats onSeat={props.onSeat} />
      </ScrollView>
    </TapToReact>
  )
}

/** A separate component, because the speaking state changes several times a second. */
function Seats({ onSeat }: { onSeat: Props['onSeat'] }) {
  const myId = useMyId()
  const seats = useLive((live) => live.seats)
  const [speakingUids, setSpeakingUids] = useState<number[]>([])
  // The effect returns what onVolume returns, which React calls on unmount to end the
  // subscription. The ids stay in this component's state, so a volume update redraws the rail but
  // not the chat.
  useEffect(() => getLiveVoice().onVolume(setSpeakingUids), [])
  return <SpeakerRail seats={seats} myId={myId} speakingUids={speakingUids} onPressSeat={onSeat} />
}

/**
 * The seats keep a fixed width of 66, and the chat takes whatever is left of the row.
 */
const styles = StyleSheet.create({
  area: {
    flexGrow: 1,
    flexShrink: 1,
    flexBasis: 120,
    flexDirection: 'row',
    gap: 8,
    paddingStart: 14,
    paddingEnd: 8,
  },
  rail: { flexGrow: 0, flexShrink: 0, width: 66 },
  seats: { alignItems: 'center', paddingVertical: 6 },
})
