/*
 * Joins a voice channel over a reconnecting socket and passes member lists and data from other
 * members to the listeners. Opening the socket only sends the join; the first member list after it
 * counts as connected. A drop resets that, so the next list reports the state again.
 */
import { reconnectingSocket } from '../api/reconnectingSocket'
import type { RtcConnectionState } from './rtc.types'
import { webHost } from './settings'

export type RtcMember = { uid: number; publish: boolean }

type Listeners = {
  onState(state: RtcConnectionState): void
  onMembers(members: RtcMember[]): void
  onData(uid: number, data: unknown): void
}

const FINAL_CODES: Record<number, RtcConnectionState> = { 4401: 'failed', 4409: 'replaced' }

/** The signalling connection of a voice channel, see rtc.types. */
export function openRtcSocket(firstToken: string, listeners: Listeners) {
  let token = firstToken
  let isConnected = false
  listeners.onState('connecting')

  // Only the leading "http" is replaced, so "https" becomes "wss".
  const socket = reconnectingSocket(`${webHost.replace(/^http/, 'ws')}/api/live/rtc`, {
    signsIn: true,
    onOpen: () => socket.send({ type: 'join', token }),
    onFrame(frame) {
      if (frame.type === 'from') listeners.onData(Number(frame.uid), frame.data)
      if (frame.type !== 'members') return
      if (!isConnected) listeners.onState('connected')
      isConnected = true
      listeners.onMembers(frame.members as RtcMember[])
    },
    onDrop(code = 0) {
      isConnected = false
      // Code 4409 closes the socket and reports 'replaced'; one outside the table, such as the
      // default 0, reports 'reconnecting'.
      const end = FINAL_CODES[code]
      if (end) socket.close()
      listeners.onState(end ?? 'reconnecting')
    },
  })

  return {
    send: (uid: number, data: unknown) => socket.send({ type: 'to', uid, data }),
    renew(newer: string) {
      // onOpen reads this variable, so later reconnects join with the newer token too.
      token = newer
      socket.send({ type: 'join', token })
    },
    close: socket.close,
  }
}
