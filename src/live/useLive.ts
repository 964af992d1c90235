import { create } from 'zustand'

export type LiveRoomInfo = { id: number; code: string; title: string }

export type LiveState = {
  /** The room this device is in, also while another screen is open. */
  room: LiveRoomInfo | null
  online: number
  myRole: string | null
  ended: boolean
  kicked: boolean
  /** Set while this device shares its own screen. */
  myScreen: { shareId: string; startedAt: number } | null
  disposeSession(): void
  leaveRoom(): Promise<void>
  endRoom(): Promise<void>
}

const away = {
  room: null,
  online: 0,
  myRole: null,
  ended: false,
  kicked: false,
  myScreen: null,
}

export const useLive = create<LiveState>()((set, get) => ({
  ...away,
  disposeSession: () => set(away),
  async leaveRoom() {
    get().disposeSession()
  },
  async endRoom() {
    get().disposeSession()
  },
}))
