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

/** The result of joining a room: `true`, a reason, or `false` for any other failure. */
export type Entry = boolean | 'need_pass' | 'kicked' | 'ended' | 'not_found' | 'apart'

/** The `code` of the new room, or an `error` as a source text. Without both, the reason is unknown. */
export type NewRoom = { code?: string; error?: string }

/** The state of the room this device is in, reset when the room is left. */
export const noRoom = {
  room: null as LiveRoomInfo | null,
  wsStatus: 'closed' as SocketStatus,
  seats: [] as LiveSeat[],
  /** Counts the changes of the seats. Responses and events with a lower number are outdated. */
  seatsVersion: 0,
  online: 0,
  messages: [] as LiveMessage[],
  /** The text in the input field. */
  draft: '',
  /** Raised hands, loaded only for managers. */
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
   * The question on screen: whether to open the microphone, after the user's own tap ("start") or after
   * a manager's ("seated"), or whether to become the host ("lead").
   */
  question: null as 'start' | 'seated' | 'lead' | null,
  /** Why the microphone did not open, to be shown once. */
  micFailure: null as MicFailure | null,
  rtc: null as RtcAccess | null,
  /** True after the room has ended. */
  ended: false,
  /** True after the user was removed from the room. */
  kicked: false,
  iChatMuted: false,
  /** True while the user's hand should be raised. */
  wantsToSpeak: false,
  player: { main: null, bgm: null } as LivePlayer,
  /** The message key of the last failed player command. */
  playerErr: null as string | null,
  /** The active screen share of the room. */
  screen: null as ScreenShareState | null,
  /** Set while this device shares its own screen. */
  myScreen: null as MyScreenShare | null,
  /** True from the moment the device asks what to share. */
  isScreenOpen: false,
  _playerWsOpened: false,
  _ws: null as LiveSocketHandle | null,
}
export type CurrentRoom = typeof noRoom

export const initialState = {
  ...noRoom,
  /** The user's own id. */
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
export type LiveFields = typeof initialState

/** The actions that the parts of the store call from each other. */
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
