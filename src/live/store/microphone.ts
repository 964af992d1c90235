import { ApiError } from '../../api/ApiError'
import { Live, type MicState } from '../../api/live'
import { wait } from '../../platform/durations'
import type { MicFailure } from '../../platform/rtc.types'
import { serialQueue } from '../../platform/serialQueue'
import { askInRoom } from './inRoom'
import { isSpeakingRole } from './records'
import { speakingNotice } from './speaking'
import type { GetLive, HeldRoom, SetLive } from './state'

const AGAIN_MS = 1000
const isRefused = (error: unknown) => error instanceof ApiError && error.status < 500

/**
 * What the service says about my microphone can close it. Only my own tap opens it: an "on" that is
 * late, repeated or meant for another device does not.
 */
export function micTold(held: HeldRoom, told: MicState): Partial<HeldRoom> {
  if (told === 'muted') return { micState: 'muted', micTap: null }
  if (held.micTap) return {} // The service has yet to hear of my last tap.
  return { micState: held.micState === 'on' ? told : 'off' }
}

/** It opens and closes at the tap. The service, which tells the others, hears one tap at a time. */
export const microphone = (set: SetLive, get: GetLive) => {
  const nextInTurn = serialQueue()

  async function tell(code: string, tap: { on: boolean }): Promise<boolean> {
    while (get().micTap === tap) {
      try {
        const { micState } = await Live.mic(code, tap.on)
        if (get().micTap === tap) set({ micTap: null, ...(micState && { micState }) })
      } catch (error) {
        if (get().micTap !== tap) break
        if (isRefused(error)) set({ micTap: null, micState: 'off' })
        // It may have been taken, with only the answer lost.
        else if (tap.on) void get().toggleMic(false)
        else await wait(AGAIN_MS)
        if (tap.on) throw error
      }
    }
    return true
  }

  const open = () => (isSpeakingRole(get().myRole) ? get().toggleMic(true) : get().takeSeat())

  return {
    /** Fails when it could not be switched on. Switched off, it is silent whatever the service says. */
    async toggleMic(on: boolean): Promise<boolean> {
      const { room, micState } = get()
      if (!room || micState === 'muted') return false
      const tap = { on }
      set({ micTap: tap, micState: on ? 'on' : 'off' })
      return nextInTurn(() => tell(room.code, tap))
    },

    /** Takes a seat to speak at once. */
    async takeSeat(): Promise<boolean> {
      const tap = { on: true }
      set({ micTap: tap })
      const isLast = () => get().micTap === tap
      try {
        return await askInRoom(get, Live.takeSeat, () => isLast() && set({ micState: 'on' }))
      } catch (error) {
        // I may sit there, with only the answer lost: nobody should wait for me to speak.
        if (isLast() && !isRefused(error)) void get().toggleMic(false)
        throw error
      } finally {
        if (isLast()) set({ micTap: null })
      }
    },

    /** Opens it, on my seat or on one that I take. Who never read that everybody hears it is asked. */
    async speak(): Promise<boolean> {
      const code = get().room?.code
      const isRead = await speakingNotice.isRead()
      if (get().room?.code !== code) return false
      if (isRead) return open()
      set({ question: 'start' })
      return true
    },

    async answerQuestion(isYes: boolean): Promise<boolean> {
      const { question, myId } = get()
      set({ question: null })
      if (!isYes) return true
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
