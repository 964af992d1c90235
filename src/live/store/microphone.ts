import { ApiError } from '../../api/ApiError'
import { Live, type MicState } from '../../api/live'
import { wait } from '../../platform/durations'
import type { MicFailure } from '../../platform/rtc.types'
import { serialQueue } from '../../platform/serialQueue'
import { getLiveVoice } from '../voice/voiceEngine'
import { requestInRoom } from './inRoom'
import { isSpeakingRole } from './records'
import { applySeats, PENDING_VERSION } from './seats'
import { speakingNotice } from './speaking'
import type { GetLive, SetLive } from './state'

const RETRY_MS = 1000
const isRefused = (error: unknown) => error instanceof ApiError && error.status < 500

/**
 * The microphone on this device reacts to a tap at once. Requests to the service, which informs the
 * other members, are sent one at a time.
 */
export const microphone = (set: SetLive, get: GetLive) => {
  const enqueue = serialQueue()

  function applyResponse(micState: MicState, micVersion: number) {
    set({ micState, micVersion })
    const { seats, seatsVersion } = get()
    if (seatsVersion > micVersion) applySeats(set, get, seats, seatsVersion)
  }

  async function report(code: string, on: boolean): Promise<boolean> {
    const isCurrent = () => get().room?.code === code && get().micState === (on ? 'on' : 'off')
    // Other members must not see an open microphone before they can hear it.
    if (on) await getLiveVoice().whenHeard()
    while (isCurrent()) {
      try {
        const { micState, seatsVersion } = await Live.mic(code, on)
        if (isCurrent())
          applyResponse(micState ?? get().micState, seatsVersion ?? get().seatsVersion)
        return true
      } catch (error) {
        if (!isCurrent()) break
        if (isRefused(error)) applyResponse('off', get().seatsVersion)
        // The request may have arrived, with only the response lost.
        else if (on) void get().toggleMic(false)
        if (on) throw error
        if (isRefused(error)) break
        await wait(RETRY_MS)
      }
    }
    return true
  }

  const open = () => (isSpeakingRole(get().myRole) ? get().toggleMic(true) : get().takeSeat())

  return {
    /** Throws if the microphone could not be switched on. Switching it off always succeeds. */
    async toggleMic(on: boolean): Promise<boolean> {
      const { room, micState } = get()
      if (!room || micState === 'muted') return false
      set({ micState: on ? 'on' : 'off', micVersion: PENDING_VERSION })
      return enqueue(() => report(room.code, on))
    },

    /** Takes a free seat and opens the microphone. */
    async takeSeat(): Promise<boolean> {
      set({ micState: 'on', micVersion: PENDING_VERSION })
      try {
        if (!(await requestInRoom(get, Live.takeSeat))) return false
      } catch (error) {
        // The seat may be taken, with only the response lost.
        void get().toggleMic(false)
        throw error
      }
      return get().micState === 'on' ? get().toggleMic(true) : true
    },

    /**
     * Opens the microphone. The first time, the user has to confirm that everybody in the room will
     * hear them.
     */
    async speak(): Promise<boolean> {
      const code = get().room?.code
      const isRead = await speakingNotice.isRead()
      if (get().room?.code !== code) return false
      if (isRead) return open()
      set({ question: 'start' })
      return true
    },

    async answerQuestion(isConfirmed: boolean): Promise<boolean> {
      const { question, myId } = get()
      set({ question: null })
      if (!isConfirmed) return true
      if (question === 'lead') return get().transfer(myId ?? 0)
      speakingNotice.markRead()
      return open()
    },

    micFailed(micFailure: MicFailure): void {
      set({ micFailure })
      void get().toggleMic(false)
    },
  }
}
