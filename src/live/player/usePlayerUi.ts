import { create } from 'zustand'
import type { PlayerSlot } from '../../api/live'

/** The state of a slot's player on this device, for the screens. */
export const idleSlot = {
  status: 'idle' as 'idle' | 'loading' | 'ready' | 'buffering' | 'error',
  /** For `RtcVideo`. */
  playerId: null as number | null,
  posMs: 0,
  durMs: 0,
  /** True if this device is too slow to stay in sync. */
  slow: false,
}
type PlayerSlotUi = typeof idleSlot

type PlayerUi = Record<PlayerSlot, PlayerSlotUi> & {
  setSlot(slot: PlayerSlot, fields: Partial<PlayerSlotUi>): void
  reset(): void
}

export const usePlayerUi = create<PlayerUi>()((set, get) => ({
  main: idleSlot,
  bgm: idleSlot,
  setSlot(slot, fields) {
    const current = get()[slot]
    const next = { ...current, ...fields }
    // Most ticks change nothing and must not render the screens.
    const hasChanged = (Object.keys(next) as (keyof PlayerSlotUi)[]).some(
      (field) => next[field] !== current[field],
    )
    if (hasChanged) set({ [slot]: next })
  },
  reset: () => set({ main: idleSlot, bgm: idleSlot }),
}))
