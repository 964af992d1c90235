import { useSession } from '../../account/session'
import { ApiError } from '../../api/ApiError'
import { Live, type NewLiveRoom } from '../../api/live'
import { getToken } from '../../api/transport'
import { wait } from '../../platform/durations'
import { installLiveErrorTrap, setLiveActive } from '../guards/errorTrap'
import { liveKeepAliveStart, liveKeepAliveStop } from '../guards/keepAlive'
import { applySnapshot, playerStart, playerStop } from '../player/player'
import { destroyLiveVoice, getLiveVoice } from '../voice/voiceEngine'
import { clockReset, clockSeed } from './clock'
import { inRoom, requestInRoom } from './inRoom'
import { openingError } from './openingError'
import { isManagerRole, isSpeakingRole } from './records'
import { roomEvents } from './roomEvents'
import { openLiveWs } from './roomSocket'
import { stopScreenTimers } from './screenShare'
import { applySeats } from './seats'
import { speakingNotice } from './speaking'
import { type Entry, type GetLive, type NewRoom, noRoom, type SetLive } from './state'

const refusals: Record<string, Entry> = {
  40311: 'need_pass',
  40307: 'kicked',
  40309: 'apart',
  41001: 'ended',
  40401: 'not_found',
}

const refusalOf = (error: unknown): Entry =>
  (error instanceof ApiError && refusals[String(error.code)]) || false

const RETRY_DELAYS_MS = [1000, 3000]
const REJOIN_DELAYS_MS = [2000, 5000, 15_000]

/** Ends the room for everybody, with retries. Returns false if the service can't be reached. */
async function endRoomWithRetries(code: string): Promise<boolean> {
  for (const delayMs of [...RETRY_DELAYS_MS, null]) {
    try {
      await Live.end(code)
      return true
    } catch (error) {
      // The room has already ended, or has another host.
      if (error instanceof ApiError && error.status < 500) return true
      if (delayMs) await wait(delayMs)
    }
  }
  return false
}

/** Ignores failures: the service notices by itself when a user is gone. */
const ignoreFailure = (request: Promise<unknown>) => request.then(noop, noop)
const noop = () => {}

/** Opening or entering a room takes several requests. */
type Attempt = { code?: string; pass?: string; entry?: Promise<Entry> }

export const roomSession = (set: SetLive, get: GetLive) => {
  /** Null again when the user leaves or signs out meanwhile. */
  let current: Attempt | null = null

  /** Stops everything that this device does in the current room, without telling the service. */
  function tearDown() {
    const { _ws, myScreen, room } = get()
    _ws?.close()
    stopScreenTimers()
    if (myScreen && room) void ignoreFailure(Live.screenStop(room.code))
    playerStop()
    destroyLiveVoice()
    liveKeepAliveStop()
    setLiveActive(false)
    set(noRoom)
  }

  /** Leaves the previous room after the user has joined another one. */
  function leaveOtherRoom(code: string) {
    const { room, myRole } = get()
    if (!room || room.code === code) return
    tearDown()
    void (myRole === 'host' ? endRoomWithRetries(room.code) : ignoreFailure(Live.leave(room.code)))
  }

  async function enter(attempt: Attempt, code: string, pass?: string): Promise<Entry> {
    let joined: Awaited<ReturnType<typeof Live.join>>
    try {
      joined = await Live.join(code, pass)
    } catch (error) {
      return refusalOf(error)
    }
    const { room, role = null, micState, rtc = null, player, screen } = joined
    if (attempt !== current) {
      const isNeeded = current?.code === code || get().room?.code === code
      if (!isNeeded) void ignoreFailure(Live.leave(code))
      return false
    }
    if (!room) return false

    try {
      const isRejoining = get().room?.code === code
      leaveOtherRoom(code)
      set({
        room,
        myId: get().myId ?? useSession.getState().user?.id ?? null,
        myRole: role,
        rtc,
        ended: false,
        kicked: false,
        iChatMuted: false,
        player: { main: player?.main ?? null, bgm: player?.bgm ?? null },
        screen: screen?.active ? screen : null,
      })
      clockReset()
      clockSeed(player?.serverNow)
      playerStart({ code: room.code, myId: get().myId, onMic: isSpeakingRole(role) })
      applySnapshot(player?.main)
      applySnapshot(player?.bgm)
      void get().loadPlayerCfg()
      await get().catchUp()
      if (attempt !== current) return false

      const onMic = isSpeakingRole(get().myRole)
      if (isManagerRole(get().myRole)) void get().loadHands()
      get()._ws?.close()
      set({ _ws: openLiveWs(getToken, room.id, roomEvents(set, get)) })
      installLiveErrorTrap(get().setLastError)
      setLiveActive(true)
      liveKeepAliveStart({ title: room.title, mic: onMic })
      // The service still has the state of another device, or from before a reload.
      if (!isRejoining && micState === 'on' && get().micState === 'off') void get().toggleMic(false)
      return true
    } catch {
      return false
    }
  }

  return {
    /** Joins a room. The microphone stays off, even if it is on on another device. */
    async openRoom(code: string, pass?: string): Promise<Entry> {
      const { room, _ws, wsStatus, ended, kicked } = get()
      if (room?.code === code && _ws && wsStatus !== 'closed' && !ended && !kicked) {
        current = null
        setLiveActive(true)
        return true
      }
      if (current?.entry && current.code === code && current.pass === pass) return current.entry

      const attempt: Attempt = { code, pass }
      current = attempt
      attempt.entry = enter(attempt, code, pass)
      try {
        return await attempt.entry
      } finally {
        if (current === attempt) current = null
      }
    },

    /**
     * Joins a room again after a reload of the page. Retries, because a room ends without its host, until
     * the user opens or leaves a room.
     */
    async rejoinRoom(code: string): Promise<void> {
      const attempt: Attempt = { code }
      current = attempt
      for (const delayMs of [...REJOIN_DELAYS_MS, null]) {
        if ((await enter(attempt, code)) || delayMs === null) break
        await wait(delayMs)
        if (attempt !== current) return
      }
      if (attempt === current) current = null
    },

    async createRoom(plan: NewLiveRoom): Promise<NewRoom> {
      // The service refuses a second room of one host.
      if (get().myRole === 'host') await get().endRoom()
      const attempt: Attempt = {}
      current = attempt
      try {
        const { room } = await Live.create(plan)
        if (!room) return {}
        if (attempt !== current) {
          void ignoreFailure(Live.end(room.code))
          return {}
        }
        speakingNotice.markRead() // the form shows it above its button
        await get().openOwnRoom(room.code)
        return { code: room.code }
      } catch (error) {
        return { error: openingError(error) }
      }
    },

    /** Joins the user's own new room and opens the microphone. */
    async openOwnRoom(code: string): Promise<void> {
      if ((await get().openRoom(code)) === true) void get().speak().catch(noop)
    },

    /** Reloads the current room, including whether it has ended or the user was removed. */
    async refreshDetail(): Promise<void> {
      const code = get().room?.code
      try {
        await requestInRoom(get, Live.detail, ({ room, seats, seatsVersion, online, screen }) => {
          set({
            ...(room && { room }),
            ...(room && room.status !== 'live' && { ended: true }),
            online: Number(online) || 0,
            ...(screen && { screen: screen.active ? screen : null }),
          })
          if (seats) applySeats(set, get, seats, seatsVersion)
        })
      } catch (error) {
        if (get().room?.code !== code) return
        const refusal = refusalOf(error)
        if (refusal === 'ended' || refusal === 'not_found') set({ ended: true })
        if (refusal === 'kicked') set({ kicked: true })
      }
    },

    /** Reloads what may have changed without a connection. */
    async catchUp(): Promise<void> {
      await Promise.all([get().refreshDetail(), get().loadHistory()])
    },

    /** Reconnects the voice channel, after another device has taken it over or the token was refused. */
    async renewVoice(): Promise<void> {
      getLiveVoice().leave()
      // The others still see the microphone state of the other device.
      const { myRole, micState } = get()
      if (isSpeakingRole(myRole) && micState === 'off') void get().toggleMic(false)
      await get().resyncToken()
    },

    async resyncToken(): Promise<void> {
      await inRoom(get, Live.token, ({ rtc = null }) => set({ rtc }))
    },

    /** Leaves the current room, or cancels joining the given one. */
    async leaveRoom(code?: string): Promise<void> {
      const joined = get().room?.code
      if (code && code !== joined) {
        current = null
        return
      }
      get().disposeSession()
      if (joined) await ignoreFailure(Live.leave(joined))
    },

    /** Ends the current or the given room for everybody. Returns false if the service can't be reached. */
    async endRoom(code?: string): Promise<boolean> {
      const joined = get().room?.code
      const ended = code ?? joined
      if (!ended) return true
      if (ended === joined) get().disposeSession()
      return endRoomWithRetries(ended)
    },

    /** Leaves the current room on this device, without telling the service. */
    disposeSession(): void {
      current = null
      tearDown()
    },

    setLastError: (lastError: string | null): void => set({ lastError }),
  }
}
