import type {
  LiveMember,
  LiveRole,
  LiveRoomInfo,
  LiveSchedule,
  LiveSeat,
  MicState,
  PlayerConfig,
  RtcAccess,
  ScreenConfig,
  ScreenShareState,
} from '../../api/live'
import type { MicFailure } from '../../platform/rtc.types'
import type { LiveMessage, LivePlayer, LiveReaction, MyScreenShare } from './records'
import type { LiveSocketHandle, SocketStatus } from './roomSocket'

/** Why a room could not be entered; `true` when it was. `false` is any other failure. */
export type Entry = boolean | 'need_pass' | 'kicked' | 'ended' | 'not_found' | 'apart'

/** `code` of the new room, or `error`: a source text for the user. Neither: a general failure. */
export type NewRoom = { code?: string; error?: string }

/** What belongs to the room this device is in. It is empty again once the room is left. */
export const noRoom = {
  room: null as LiveRoomInfo | null,
  wsStatus: 'closed' as SocketStatus,
  seats: [] as LiveSeat[],
  /** Counts the changes of the seats. Responses and events with a lower number are outdated. */
  seatsVersion: 0,
  online: 0,
  messages: [] as LiveMessage[],
  /** What I am writing. */
  draft: '',
  /** Raised hands; only managers have them. */
  hands: [] as LiveMember[],
  listeners: [] as LiveMember[],
  /** Co-hosts who left and would return with their role. Only the host has them. */
  awayCohosts: [] as LiveMember[],
  banned: [] as LiveMember[],
  reactions: [] as LiveReaction[],
  myRole: null as LiveRole | null,
  micState: 'off' as MicState,
  /** The version of the seats with the user's last tap on the microphone. */
  micVersion: 0,
  /**
   * What I have yet to answer: whether to open it, as I want to speak or was brought to the mic, or
   * whether I lead the room from now on.
   */
  question: null as 'start' | 'seated' | 'lead' | null,
  /** Why it did not open, to be told once. */
  micFailure: null as MicFailure | null,
  rtc: null as RtcAccess | null,
  /** The room was ended. */
  ended: false,
  /** I was removed from the room. */
  kicked: false,
  iChatMuted: false,
  /** I raised my hand and did not lower it myself. */
  wantsToSpeak: false,
  player: { main: null, bgm: null } as LivePlayer,
  /** The message key of the last failed player command. */
  playerErr: null as string | null,
  /** The room's screen share; only one that runs. */
  screen: null as ScreenShareState | null,
  /** Set while this device shares its own screen. */
  myScreen: null as MyScreenShare | null,
  /** From the moment in which the device asks what to share. */
  isScreenOpen: false,
  _playerWsOpened: false,
  _ws: null as LiveSocketHandle | null,
}
export type HeldRoom = typeof noRoom

export const nothingKnown = {
  ...noRoom,
  /** My user id, as the room socket reports it. */
  myId: null as number | null,
  playerCfg: null as PlayerConfig | null,
  screenCfg: null as ScreenConfig | null,
  /** A "live.screen.err." key or a source text, to be shown once. */
  screenNotice: null as string | null,
  /** The last captured failure, for the room's error banner. */
  lastError: null as string | null,
  hall: [] as LiveRoomInfo[],
  upcoming: [] as LiveSchedule[],
}
export type LiveFields = typeof nothingKnown

/** What the parts of the store want of each other. */
type Shared = Record<
  'refreshDetail' | 'catchUp' | 'resyncToken' | 'resyncPlayer' | 'loadPlayerCfg' | 'loadHistory',
  () => Promise<void>
> &
  Record<
    'loadHands' | 'loadListeners' | 'loadBanned' | 'takeSeat' | 'speak',
    () => Promise<boolean>
  > & {
    openRoom(code: string): Promise<Entry>
    openOwnRoom(code: string): Promise<void>
    endRoom(): Promise<boolean>
    stopScreenShare(reason?: string): Promise<void>
    disposeSession(): void
    setLastError(error: string | null): void
    toggleMic(on: boolean): Promise<boolean>
    transfer(userId: number): Promise<boolean>
  }

export type GetLive = () => LiveFields & Shared
export type SetLive = (
  change: Partial<LiveFields> | ((fields: LiveFields) => Partial<LiveFields>),
) => void
