import { Live } from '../../api/live'
import { askInRoom, inRoom } from './inRoom'
import { takeSeats } from './seats'
import type { GetLive, SetLive } from './state'

/** They fail with the service's refusal; the room's socket brings what they changed. */
export const roomActions = (set: SetLive, get: GetLive) => {
  /** Asks for something in the held room, and loads anew what the socket does not bring. */
  const deed =
    <Rest extends unknown[]>(
      ask: (code: string, ...rest: Rest) => Promise<unknown>,
      next?: 'loadHands' | 'loadListeners' | 'loadBanned' | 'refreshDetail',
    ) =>
    (...rest: Rest): Promise<boolean> =>
      askInRoom(
        get,
        (code) => ask(code, ...rest),
        () => next && void get()[next](),
      )

  return {
    raiseHand(raise: boolean): Promise<boolean> {
      set({ wantsToSpeak: raise })
      return askInRoom(get, (code) => Live.hand(code, raise))
    },
    leaveSeat: (): Promise<boolean> =>
      askInRoom(get, Live.leaveSeat, ({ seatsVersion }) => {
        const { seats, myId } = get()
        const others = seats.filter(({ userId }) => userId !== myId)
        takeSeats(set, get, others, seatsVersion)
      }),
    invite: deed(Live.invite),
    decideHand: deed(Live.decideHand, 'loadHands'),
    removeSeat: deed(Live.removeSeat),
    muteSeat: deed(Live.muteSeat),
    setCohost: deed(Live.setCohost),
    revokeCohost: deed(Live.revokeCohost, 'loadListeners'),
    setPresenter: deed(Live.setPresenter),
    chatMute: deed(Live.chatMute),
    kick: deed(Live.kick, 'loadListeners'),
    unban: deed(Live.unban, 'loadBanned'),
    transfer: deed(Live.transfer, 'refreshDetail'),
    report: deed(Live.report),

    loadHands: (): Promise<boolean> => inRoom(get, Live.hands, ({ hands = [] }) => set({ hands })),
    loadListeners: (): Promise<boolean> =>
      inRoom(get, Live.listeners, ({ listeners = [], awayCohosts = [] }) =>
        set({ listeners, awayCohosts }),
      ),
    loadBanned: (): Promise<boolean> =>
      inRoom(get, Live.banned, ({ banned = [] }) => set({ banned })),
  }
}
