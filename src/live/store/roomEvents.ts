/*
 * Turns the callbacks of the room's socket into changes of the store. Status, pongs and the user's
 * id have their own handlers, while event frames go through one switch that ignores unknown types.
 * Some frames carry the new state and are stored directly; others only start a reload or are
 * passed on to the player or the red packets.
 */
import type { LiveMessage, LiveRoomInfo, ScreenShareState } from '../../api/live'
import type { Frame } from '../../api/reconnectingSocket'
import { handleRpEvent } from '../../redpacket/packets/useRp'
import { playerUpdateCtx } from '../player/player'
import { clockSample } from './clock'
import { mapMessage, mergeMsgs } from './messages'
import { storeSnapshot } from './playerActions'
import { isManagerRole } from './records'
import { randomKey } from './roomChat'
import type { LiveSocketHandlers } from './roomSocket'
import { applySeats } from './seats'
import type { GetLive, SetLive } from './state'

const MAX_REACTIONS = 30

/** Applies events of the room's socket to the store. */
export function roomEvents(set: SetLive, get: GetLive): LiveSocketHandlers {
  // Ids in frames are converted first, so "7" matches 7. While `myId` is null, nobody matches.
  const isMe = (userId: unknown) => get().myId !== null && Number(userId) === get().myId

  return {
    onStatus(wsStatus) {
      set({ wsStatus })
      if (wsStatus !== 'open') return
      // The flag is set by an earlier opening, so this one is a reconnection, and player frames
      // may have been missed in between.
      if (get()._playerWsOpened) void get().resyncPlayer()
      set({ _playerWsOpened: true })
    },

    onPong({ t, serverTs, rtt }) {
      // Null would count as 0 in the arithmetic, and a round trip of 0 would win over the real
      // measurements.
      if (t !== null && serverTs !== null && rtt !== null) clockSample(t, serverTs, rtt)
    },

    onReady(myId) {
      set({ myId })
      playerUpdateCtx({ myId })
      // The socket does not repeat missed events.
      void get().catchUp()
    },

    // A request shows whether the session has ended; the app then leaves the room.
    onRefused: () => void get().catchUp(),

    onEvent(frame) {
      try {
        // A frame that throws is logged here, so that the error does not reach the socket.
        receive(frame)
      } catch (error) {
        console.warn('[live] onEvent error:', error)
      }
    },
  }

  function receive(frame: Frame) {
    const { type, ...fields } = frame
    switch (type) {
      case 'presence':
        // A missing or unreadable count gives NaN, which becomes 0.
        return set({ online: Number(frame.count) || 0 })
      case 'seat_update':
        return Array.isArray(frame.seats)
          ? applySeats(set, get, frame.seats, frame.seatsVersion as number | undefined)
          : undefined
      case 'hand_update':
        return isManagerRole(get().myRole) ? void get().loadHands() : undefined
      case 'message': {
        if (!frame.message) return
        // The mapping makes the id a number, which merging and hiding rely on when they compare
        // ids strictly.
        const line = mapMessage(frame.message as LiveMessage)
        return set(({ messages }) => ({ messages: mergeMsgs(messages, [line]) }))
      }
      case 'message_clear':
        return set({ messages: [] })
      case 'message_hide': {
        // An unreadable id becomes NaN, which equals nothing, so no line is removed.
        const id = Number(frame.messageId)
        return set(({ messages }) => ({ messages: messages.filter((line) => line.id !== id) }))
      }
      case 'reaction': {
        if (isMe(frame.userId)) return // already shown
        const userId = Number(frame.userId)
        // The random part keeps two reactions of one user in the same millisecond apart, as
        // `dropReaction` removes by key.
        const key = `${userId}-${Date.now()}-${randomKey(4)}`
        const reaction = { key, userId, emoji: String(frame.emoji ?? '') }
        return set(({ reactions }) => ({
          reactions: [...reactions, reaction].slice(-MAX_REACTIONS),
        }))
      }
      case 'chat_mute':
        return isMe(frame.userId) ? set({ iChatMuted: !!frame.muted }) : undefined
      case 'host_offer':
        // `answerQuestion` takes a confirmed "lead" as the wish to transfer the room to this user.
        return set({ question: 'lead' })
      case 'kicked':
        return isMe(frame.userId) ? set({ kicked: true }) : undefined
      case 'room_update': {
        const change = frame.room as Partial<LiveRoomInfo> | undefined
        // The change may hold just some fields, and the others stay. Without a room, a late update
        // does not create one.
        return set(({ room }) => ({ room: room && { ...room, ...change } }))
      }
      case 'room_ended':
        return set({ ended: true })
      case 'rp_update':
        return void handleRpEvent(frame)
      case 'screen':
        return storeScreen(fields as ScreenShareState)
      case 'player':
        // A frame that was overtaken by a newer response is dropped there by its version.
        return storeSnapshot(set, get, fields as never)
      default:
        return
    }
  }

  function storeScreen(screen: ScreenShareState) {
    set({ screen: screen.active ? screen : null })
    const { myScreen } = get()
    // If the service ends this device's own share, the local one has to stop too. Comparing the
    // ids keeps it running when the message is about another share.
    if (!screen.active && myScreen && Number(screen.shareId) === myScreen.shareId) {
      void get().stopScreenShare(screen.reason ?? '')
    }
  }
}
