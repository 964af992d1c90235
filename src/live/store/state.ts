import type {
  LiveMember,
  LiveReport,
  LiveRole,
  LiveRoomInfo,
  LiveSchedule,
  LiveSeat,
  MicState,
  NewLiveRoom,
  NewLiveSchedule,
  PlayerCommand,
  PlayerConfig,
  PlayerSlot,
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
type NewRoom = { code?: string; error?: string }

/** What belongs to the room this device is in. It is empty again once the room is left. */
export type HeldRoom = {
  room: LiveRoomInfo | null
  wsStatus: SocketStatus
  seats: LiveSeat[]
  online: number
  messages: LiveMessage[]
  /** What I am writing. */
  draft: string
  /** Raised hands; only managers have them. */
  hands: LiveMember[]
  listeners: LiveMember[]
  banned: LiveMember[]
  reactions: LiveReaction[]
  myRole: LiveRole | null
  micState: MicState
  /** My last tap on the microphone, until the service has heard of it. */
  micTap: { on: boolean } | null
  /**
   * What I have yet to answer: whether to open it, as I want to speak or was brought to the mic, or
   * whether I lead the room from now on.
   */
  question: 'start' | 'seated' | 'lead' | null
  /** Why it did not open, to be told once. */
  micFailure: MicFailure | null
  rtc: RtcAccess | null
  /** The room was ended. */
  ended: boolean
  /** I was removed from the room. */
  kicked: boolean
  iChatMuted: boolean
  /** I raised my hand and did not lower it myself. */
  wantsToSpeak: boolean
  player: LivePlayer
  /** The message key of the last failed player command. */
  playerErr: string | null
  /** The room's screen share; only one that runs. */
  screen: ScreenShareState | null
  /** Set while this device shares its own screen. */
  myScreen: MyScreenShare | null
  /** From the moment in which the device asks what to share. */
  isScreenOpen: boolean
  _playerWsOpened: boolean
  _ws: LiveSocketHandle | null
}

export type LiveFields = HeldRoom & {
  /** My user id, as the room socket reports it. */
  myId: number | null
  playerCfg: PlayerConfig | null
  screenCfg: ScreenConfig | null
  /** A "live.screen.err." key or a source text, to be shown once. */
  screenNotice: string | null
  /** The last captured failure, for the room's error banner. */
  lastError: string | null
  hall: LiveRoomInfo[]
  upcoming: LiveSchedule[]
}

export type RoomSession = {
  /** The microphone stays off, whatever it was before or on another device. */
  openRoom(code: string, pass?: string): Promise<Entry>
  createRoom(plan: NewLiveRoom): Promise<NewRoom>
  /** Whoever opens a room speaks in it. */
  openOwnRoom(code: string): Promise<void>
  refreshDetail(): Promise<void>
  /** Learns what happened in the room while there was no connection. */
  catchUp(): Promise<void>
  resyncToken(): Promise<void>
  /** Joins the room's voice anew, after another device took it over or the connection was refused. */
  renewVoice(): Promise<void>
  /** Leaves the held room, or stops entering the named one. */
  leaveRoom(code?: string): Promise<void>
  /** Ends the held room, or the named one, for everybody. False when the service did not hear of it. */
  endRoom(code?: string): Promise<boolean>
  /** Tears everything of the held room down at once. It does not tell the service. */
  disposeSession(): void
  setLastError(error: string | null): void
}

/** Answers tell whether the service took it; the room's socket brings what it changed. */
export type RoomChat = {
  loadHistory(): Promise<void>
  loadMore(): Promise<void>
  write(draft: string): void
  /** Sends the draft. What is refused becomes the draft again, and the refusal reaches the caller. */
  send(): Promise<boolean>
  /** The same for a line that did not arrive. */
  resend(line: LiveMessage): Promise<boolean>
  hideMessage(id: number): Promise<boolean>
  sendReaction(emoji: string): Promise<void>
  dropReaction(key: string): void
}

export type Microphone = {
  /** Fails when it could not be switched on. Switched off, it is silent whatever the service says. */
  toggleMic(on: boolean): Promise<boolean>
  /** Takes a seat to speak at once. */
  takeSeat(): Promise<boolean>
  /** Opens it, on my seat or on one that I take. Who never read that everybody hears it is asked. */
  speak(): Promise<boolean>
  answerQuestion(isYes: boolean): Promise<boolean>
  micFailed(failure: MicFailure): void
}

/** They fail with the service's refusal; the room's socket brings what they changed. */
export type RoomActions = {
  raiseHand(raise: boolean): Promise<boolean>
  leaveSeat(): Promise<boolean>
  invite(userId: number): Promise<boolean>
  decideHand(userId: number, decision: 'approve' | 'reject'): Promise<boolean>
  removeSeat(userId: number): Promise<boolean>
  muteSeat(userId: number, mute: boolean): Promise<boolean>
  setCohost(userId: number): Promise<boolean>
  revokeCohost(userId: number): Promise<boolean>
  setPresenter(userId: number, on: boolean): Promise<boolean>
  chatMute(userId: number, mute: boolean): Promise<boolean>
  kick(userId: number): Promise<boolean>
  unban(userId: number): Promise<boolean>
  transfer(userId: number): Promise<boolean>
  report(report: LiveReport): Promise<boolean>
  loadHands(): Promise<boolean>
  loadListeners(): Promise<boolean>
  loadBanned(): Promise<boolean>
}

/** Answers tell whether the service did it. */
export type HallActions = {
  loadHall(text?: string): Promise<boolean>
  loadUpcoming(): Promise<boolean>
  createSchedule(plan: NewLiveSchedule): Promise<{ isSaved: boolean; error?: string }>
  remindSchedule(id: number, reminded: boolean): Promise<boolean>
  startSchedule(id: number): Promise<NewRoom>
  cancelSchedule(id: number): Promise<boolean>
}

export type PlayerActions = {
  /** Whether the service took the command; if not, `playerErr` tells why. */
  playerCmd(slot: PlayerSlot, command: PlayerCommand): Promise<boolean>
  resyncPlayer(): Promise<void>
  loadPlayerCfg(): Promise<void>
  setPlayerErr(key: string | null): void
}

export type ScreenActions = {
  /** Whether sharing runs; if not, `screenNotice` tells why. */
  startScreenShare(withAudio: boolean): Promise<boolean>
  stopScreenShare(reason?: string | null): Promise<void>
  setScreenNotice(notice: string | null): void
}

export type LiveState = LiveFields &
  RoomSession &
  RoomChat &
  Microphone &
  RoomActions &
  HallActions &
  PlayerActions &
  ScreenActions

export type SetLive = (
  change: Partial<LiveState> | ((state: LiveState) => Partial<LiveState>),
) => void
export type GetLive = () => LiveState
