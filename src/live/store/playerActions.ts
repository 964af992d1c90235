/*
 * Sends commands to the room's players and keeps the store and the local player in step with the
 * service. Snapshots from commands, resyncs and the socket all pass through `storeSnapshot`, which
 * compares versions per slot before it applies them. A refused command leaves a text key in
 * `playerErr`.
 */
import { ApiError } from '../../api/ApiError'
import { Live, type PlayerCommand, type PlayerSlot, type PlayerSnapshot } from '../../api/live'
import { applySnapshot } from '../player/player'
import { clockCalibrateRest, clockSeed } from './clock'
import { inRoom } from './inRoom'
import type { GetLive, SetLive } from './state'

export const playerActions = (set: SetLive, get: GetLive) => ({
  /** Returns whether the service accepted the command; if not, `playerErr` has the reason. */
  async playerCmd(slot: PlayerSlot, command: PlayerCommand): Promise<boolean> {
    const code = get().room?.code
    if (!code) return false
    try {
      const { snapshot, also = [] } = await Live.playerCmd(code, slot, command)
      // The user may have changed rooms during the request, and a snapshot of the old room must
      // not reach the new one.
      if (get().room?.code !== code) return false
      // One command can change further slots, whose snapshots come in `also`.
      for (const changed of [snapshot, ...also]) if (changed) storeSnapshot(set, get, changed)
      return true
    } catch (error) {
      if (get().room?.code === code) set({ playerErr: refusalKey(error) })
      return false
    }
  },

  async resyncPlayer(): Promise<void> {
    await inRoom(get, Live.player, ({ main, bgm, serverNow }) => {
      if (!main || !bgm) return
      storeSnapshot(set, get, main)
      storeSnapshot(set, get, bgm)
      // The seed has no effect once a measurement exists. Without a time in the response, round
      // trips are measured instead.
      if (serverNow) clockSeed(serverNow)
      else void clockCalibrateRest()
    })
  },

  async loadPlayerCfg(): Promise<void> {
    try {
      const { player, screen } = await Live.config()
      // Missing player settings leave the known ones in place, whereas missing screen settings
      // clear them.
      set({ ...(player && { playerCfg: player }), screenCfg: screen ?? null })
    } catch {
      // The known settings stay.
    }
  },

  setPlayerErr: (playerErr: string | null): void => set({ playerErr }),
})

/** Applies a snapshot from a response or the socket, unless a newer one is known. */
export function storeSnapshot(set: SetLive, get: GetLive, snapshot: PlayerSnapshot): void {
  const { slot, version } = snapshot
  const { player } = get()
  // With version 5 known, 4 is dropped and 5 is applied again. An empty slot counts as version 0.
  if (!(slot in player) || version < (player[slot]?.version ?? 0)) return
  set({ player: { ...player, [slot]: snapshot } })
  applySnapshot(snapshot)
}

/**
 * A key from the service is the most precise reason, so it wins over the status.
 */
function refusalKey(error: unknown): string {
  if (!(error instanceof ApiError)) return 'live.player.err.generic'
  if (error.errKey) return error.errKey
  return error.status === 429 ? 'live.player.err.tooFast' : 'live.player.err.generic'
}
