import type { PlayerCommand, PlayerSlot } from '../../api/live'
import { useLive } from '../useLive'

/** Whether the service took it; if not, the room says why. */
export const playerCmd = (slot: PlayerSlot, command: PlayerCommand): Promise<boolean> =>
  useLive.getState().playerCmd(slot, command)
