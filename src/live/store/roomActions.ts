import { Live } from '../../api/live'
import { inRoom } from './inRoom'
import { isManagerRole, isSpeakingRole } from './records'
import type { GetLive, RoomActions, SetLive } from './state'

export const roomActions = (set: SetLive, get: GetLive): RoomActions => ({
  amManager: () => isManagerRole(get().myRole),
  amSpeaking: () => isSpeakingRole(get().myRole),

  async toggleMic(on) {
    const before = get().micState
    if (!get().room || before === 'muted') return false
    set({ micState: on ? 'on' : 'off' })
    const taken = await inRoom(
      get,
      (code) => Live.mic(code, on),
      ({ micState }) => micState && set({ micState }),
    )
    // A manager may have muted me meanwhile; that holds.
    if (!taken && get().room && get().micState === (on ? 'on' : 'off')) set({ micState: before })
    return taken
  },

  raiseHand: (raise) => inRoom(get, (code) => Live.hand(code, raise)),
  takeSeat: () => inRoom(get, Live.takeSeat),
  leaveSeat: () =>
    inRoom(get, Live.leaveSeat, () => {
      set({ myRole: 'listener', micState: 'off' })
      void get().resyncToken()
    }),
  invite: (userId) => inRoom(get, (code) => Live.invite(code, userId)),
  decideHand: (userId, decision) =>
    inRoom(
      get,
      (code) => Live.decideHand(code, userId, decision),
      () => get().loadHands(),
    ),
  removeSeat: (userId) => inRoom(get, (code) => Live.removeSeat(code, userId)),
  muteSeat: (userId, mute) => inRoom(get, (code) => Live.muteSeat(code, userId, mute)),
  setCohost: (userId) => inRoom(get, (code) => Live.setCohost(code, userId)),
  revokeCohost: (userId) => inRoom(get, (code) => Live.revokeCohost(code, userId)),
  setPresenter: (userId, on) => inRoom(get, (code) => Live.setPresenter(code, userId, on)),
  chatMute: (userId, mute) => inRoom(get, (code) => Live.chatMute(code, userId, mute)),
  kick: (userId) =>
    inRoom(
      get,
      (code) => Live.kick(code, userId),
      () => get().loadListeners(),
    ),
  unban: (userId) =>
    inRoom(
      get,
      (code) => Live.unban(code, userId),
      () => set(({ banned }) => ({ banned: banned.filter((user) => user.userId !== userId) })),
    ),
  transfer: (userId) =>
    inRoom(
      get,
      (code) => Live.transfer(code, userId),
      () => get().refreshDetail(),
    ),
  report: (report) => inRoom(get, (code) => Live.report(code, report)),

  loadHands: () => inRoom(get, Live.hands, ({ hands = [] }) => set({ hands })),
  loadListeners: () => inRoom(get, Live.listeners, ({ listeners = [] }) => set({ listeners })),
  loadBanned: () => inRoom(get, Live.banned, ({ banned = [] }) => set({ banned })),
})
