/*
 * Offers the requests that members and managers make in a room, such as raising a hand, leaving a
 * seat or removing a listener. Most are built by `action`, which adds the current room's code and
 * may start a reload afterwards. The loaders at the end fill the lists that those reloads refresh.
 */
import { Live } from '../../api/live'
import { inRoom, requestInRoom } from './inRoom'
import { applySeats } from './seats'
import type { GetLive, SetLive } from './state'

/** These throw the error of the service. The changes arrive through the room's socket. */
export const roomActions = (set: SetLive, get: GetLive) => {
  /** Sends a request for the current room, and then reloads what the socket does not report. */
  const action =
    <Rest extends unknown[]>(
      request: (code: string, ...rest: Rest) => Promise<unknown>,
      next?: 'loadHands' | 'loadListeners' | 'loadBanned' | 'refreshDetail',
    ) =>
    (...rest: Rest): Promise<boolean> =>
      requestInRoom(
        get,
        (code) => request(code, ...rest),
        () => next && void get()[next](),
      )

  // A reload started by `action` is not awaited, so a result of true does not mean that the list
  // is already fresh. It is skipped if the request fails or the room was left.
  return {
    raiseHand(raise: boolean): Promise<boolean> {
      // Set before the request, so the wish shows without waiting for the service.
      set({ wantsToSpeak: raise })
      return requestInRoom(get, (code) => Live.hand(code, raise))
    },
    leaveSeat: (): Promise<boolean> =>
      requestInRoom(get, Live.leaveSeat, ({ seatsVersion }) => {
        // Read after the response, so that seat changes which arrived during the request are kept.
        const { seats, myId } = get()
        const others = seats.filter(({ userId }) => userId !== myId)
        applySeats(set, get, others, seatsVersion)
      }),
    invite: action(Live.invite),
    decideHand: action(Live.decideHand, 'loadHands'),
    removeSeat: action(Live.removeSeat),
    muteSeat: action(Live.muteSeat),
    setCohost: action(Live.setCohost),
    revokeCohost: action(Live.revokeCohost, 'loadListeners'),
    setPresenter: action(Live.setPresenter),
    chatMute: action(Live.chatMute),
    kick: action(Live.kick, 'loadListeners'),
    unban: action(Live.unban, 'loadBanned'),
    transfer: action(Live.transfer, 'refreshDetail'),
    report: action(Live.report),

    // Unlike the actions above, the loaders return false instead of throwing. A list missing from
    // the response becomes empty.
    loadHands: (): Promise<boolean> => inRoom(get, Live.hands, ({ hands = [] }) => set({ hands })),
    loadListeners: (): Promise<boolean> =>
      inRoom(get, Live.listeners, ({ listeners = [], awayCohosts = [] }) =>
        set({ listeners, awayCohosts }),
      ),
    loadBanned: (): Promise<boolean> =>
      inRoom(get, Live.banned, ({ banned = [] }) => set({ banned })),
  }
}
