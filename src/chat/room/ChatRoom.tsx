/*
 * Puts a chat room together from the route, the session and the chat store. `Room` merges them
 * into one set of facts about the conversation, which the composer, the selection bar and the
 * message layers share. The message list gets a lookup for senders and one object with the tap
 * handlers. Selection, mute and a closed history decide what stands below the messages.
 */
import { useEffect, useMemo, useState } from 'react'
import { View } from 'react-native'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import type { RouteParams } from '../../navigation/routes'
import { useParams } from '../../navigation/useParams'
import type { RedpacketCardPayload } from '../../redpacket/packets/cardPayload'
import { RedpacketOpenSheet } from '../../redpacket/packets/RedpacketOpenSheet'
import { color } from '../../ui/theme'
import { useStableCallbacks } from '../../ui/useStableCallbacks'
import { openFile } from '../actions/files'
import { MessageLayers } from '../actions/MessageLayers'
import { SelectionBar } from '../actions/SelectionBar'
import { useMessageActions } from '../actions/useMessageActions'
import { Composer } from '../compose/Composer'
import type { RoomFacts } from '../compose/roomFacts'
import { chatOf } from '../store/conversationEdits'
import { canOpenProfiles } from '../store/groupRecords'
import { useChat } from '../store/useChat'
import { useRetry } from '../store/useRetry'
import { GroupBars } from './GroupBars'
import { InviteOffer } from './InviteOffer'
import { MessageList } from './MessageList'
import { RoomHeader } from './RoomHeader'
import { BurnBar, MutedNote, RedpacketTip, TypingLine } from './RoomNotes'
import { type Person, useRoomData } from './useRoomData'
import { useRoomTaps } from './useRoomTaps'

/** The key resets all state for another conversation or account. */
export function ChatRoom() {
  const params = useParams('ChatRoom')
  // User 7 in conversation 12 has the key "7 12"; a change of either mounts a new `Room`, without
  // the old reply, selection or packet.
  const userId = useSession(({ user }) => user?.id)
  return <Room key={`${userId} ${params.convId}`} {...params} />
}

function Room({ convId, ...params }: RouteParams['ChatRoom']) {
  const current = useChat(chatOf(convId))
  // Keeps the group's name on screen after the user was removed from it.
  const [initial] = useState(current)
  // `initial` is taken on the first render. If the conversation was not in the store then, it
  // stays undefined and the route has to supply the name.
  const conversation = current ?? initial
  // A notification contains only the id of the conversation. The route has the name of a chat that is
  // not in the list yet.
  const title = conversation?.title ?? params.title
  // The route wins over the store. If neither knows the type, the room is treated as a direct
  // chat.
  const type = params.type ?? conversation?.type
  const group = type === 'group'
  const myId = useMyId()
  const peer = group ? undefined : conversation?.peer
  const lives = useChat(({ groupLives }) => (group ? groupLives[convId] : undefined))
  // Asks just for groups whose lives are not in the store yet.
  useRetry(group && !lives, () => useChat.getState().loadGroupLives(convId))
  const { me, people, detail } = useRoomData(convId, group, myId)
  // `history` describes the active conversation. Without comparing the ids, the closed history of
  // another chat would hide the composer here.
  const hasLeft = useChat((chat) => chat.activeConvId === convId && chat.history === 'closed')
  // The payload doubles as the open state of the packet sheet: a tap sets it, closing sets null.
  const [packet, setPacket] = useState<RedpacketCardPayload | null>(null)
  const senderOf = useSenders({ group, myId, me, people, peer, title })

  // Direct chats and groups whose role is not known yet count as "member", the role with the
  // fewest exceptions below.
  const myRole = (group && detail.myRole) || 'member'
  const room: RoomFacts = {
    convId,
    group,
    myId,
    myRole,
    memberCount: detail.memberCount,
    peer,
    senderName: (senderId) => senderOf(senderId).name,
  }
  // Muting everybody affects plain members; any other role keeps the composer.
  const isMuted = detail.muteAll && myRole === 'member'
  const profilesOpen = canOpenProfiles(myRole, detail.forbidAdd)
  const taps = useRoomTaps({ convId, group, myId, profilesOpen, peer })
  const actions = useMessageActions()
  // Files and packets are handled outside `useRoomTaps` and `useMessageActions`, so their handlers
  // are added here to give the rows a single object.
  const rowTaps = useStableCallbacks({
    ...taps,
    openMenu: actions.openMenu,
    toggle: actions.toggle,
    onImageTap: actions.viewImage,
    onVideoTap: actions.viewVideo,
    onFileTap: openFile,
    onRedpacketTap: setPacket,
  })

  // While messages are being selected, the selection bar takes the place of the composer. After
  // the history is closed, neither the composer nor the typing line is shown. A muted member still
  // sees the typing line, with a note below it.
  return (
    <View style={{ flex: 1, backgroundColor: color.bg }}>
      <RoomHeader
        convId={convId}
        title={title}
        group={group}
        memberCount={detail.memberCount}
        hasPeer={!!peer?.userId}
        handle={peer?.handle}
      />
      {group && <GroupBars lives={lives} detail={detail} onTicker={taps.onTokenTap} />}
      {!group && detail.burn && <BurnBar />}
      <View style={{ flex: 1 }}>
        <MessageList
          convId={convId}
          group={group}
          myId={myId}
          senderOf={senderOf}
          lives={lives}
          selecting={actions.selecting}
          isSelected={actions.isSelected}
          taps={rowTaps}
        />
      </View>
      {group && <InviteOffer convId={convId} myId={myId} detail={detail} />}
      {actions.selecting && <SelectionBar room={room} actions={actions} />}
      {!actions.selecting && !hasLeft && (
        <>
          <TypingLine convId={convId} group={group} />
          {isMuted ? (
            <MutedNote />
          ) : (
            <Composer room={room} reply={actions.reply} setReply={actions.setReply} />
          )}
        </>
      )}
      <RedpacketOpenSheet
        visible={!!packet}
        payload={packet}
        peer={group ? null : peer?.displayName || title}
        onClose={() => setPacket(null)}
      />
      <RedpacketTip convId={convId} />
      <MessageLayers room={room} actions={actions} />
    </View>
  )
}

/** Returns the user's own id, and sets it in the chat store until the socket has reported it. */
function useMyId(): number {
  const userId = useSession(({ user }) => user?.id)
  const myId = useChat((chat) => chat.myId)
  useEffect(() => {
    // Fills a gap only: an id that is already in the store is left alone.
    if (userId && !myId) useChat.setState({ myId: userId })
  }, [userId, myId])
  // The session goes first, so the id is right on the first render, before the effect has run. 0
  // means that no id is known.
  return userId ?? myId ?? 0
}

type Senders = {
  group: boolean
  myId: number
  me: Person
  people: ReadonlyMap<number, Person>
  peer: RoomFacts['peer']
  title?: string
}

/**
 * One shared object, so that repeated lookups of an unknown sender return the same reference
 * instead of a new object that would look like a change.
 */
const UNKNOWN_PERSON: Person = {}

/** Returns the name and avatar of each sender. 0 is the group's assistant. */
function useSenders({ group, myId, me, people, peer, title }: Senders) {
  const t = useT()
  // Memoized because the function is passed to the message list: it keeps its identity until a
  // name, an avatar or the language changes.
  return useMemo(() => {
    // Without a display name, the title stands in, which may come from the route.
    const other: Person = {
      name: peer?.displayName || title,
      avatar: peer?.avatarUrl || undefined,
      handle: peer?.handle,
    }
    const assistant: Person = { name: t('AI 助手') }
    return (senderId: number): Person => {
      // Has to come before the comparison with `myId`, which is also 0 while the user's id is
      // unknown; otherwise the assistant would appear as the user.
      if (!senderId) return assistant
      if (senderId === myId) return me
      // In a direct chat, whoever is not the user must be the other person, so the id is not
      // looked up. In a group, a sender missing from `people` has no name or avatar.
      return group ? (people.get(senderId) ?? UNKNOWN_PERSON) : other
    }
  }, [group, myId, me, people, peer, title, t])
}
