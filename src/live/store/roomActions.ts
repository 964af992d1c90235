import { Live } from '../../api/live'
import { askInRoom, inRoom } from './inRoom'
import type { GetLive, RoomActions, SetLive } from './state'

export const roomActions = (set: SetLive, get: GetLive): RoomActions => ({
  raiseHand(raise) {
    set({ wantsToSpeak: raise })
    return askInRoom(get, (code) => Live.hand(code, raise))
  },
  leaveSeat: () =>
    askInRoom(get, Live.leaveSeat, () => {
      set({ myRole: 'listener', micState: 'off', micTap: null })
      void get().resyncToken()
    }),
  invite: (userId) => askInRoom(get, (code) => Live.invite(code, userId)),
  decideHand: (userId, decision) =>
    askInRoom(
      get,
      (code) => Live.decideHand(code, userId, decision),
      () => get().loadHands(),
    ),
  removeSeat: (userId) => askInRoom(get, (code) => Live.removeSeat(code, userId)),
  muteSeat: (userId, mute) => askInRoom(get, (code) => Live.muteSeat(code, userId, mute)),
  setCohost: (userId) => askInRoom(get, (code) => Live.setCohost(code, userId)),
  revokeCohost: (userId) => askInRoom(get, (code) => Live.revokeCohost(code, userId)),
  setPresenter: (userId, on) => askInRoom(get, (code) => Live.setPresenter(code, userId, on)),
  chatMute: (userId, mute) => askInRoom(get, (code) => Live.chatMute(code, userId, mute)),
  kick: (userId) =>
    askInRoom(
      get,
      (code) => Live.kick(code, userId),
      () => get().loadListeners(),
    ),
  unban: (userId) =>
    askInRoom(
      get,
      (code) => Live.unban(code, userId),
      () => set(({ banned }) => ({ banned: banned.filter((user) => user.userId !== userId) })),
    ),
  transfer: (userId) =>
    askInRoom(
      get,
      (code) => Live.transfer(code, userId),
      () => get().refreshDetail(),
    ),
  report: (report) => askInRoom(get, (code) => Live.report(code, report)),

  loadHands: () => inRoom(get, Live.hands, ({ hands = [] }) => set({ hands })),
  loadListeners: () => inRoom(get, Live.listeners, ({ listeners = [] }) => set({ listeners })),
  loadBanned: () => inRoom(get, Live.banned, ({ banned = [] }) => set({ banned })),
})
