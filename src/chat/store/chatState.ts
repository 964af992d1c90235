import type { GroupLive } from '../../api/im'
import type { ImSocket } from './openImWs'
import type {
  ChatMessage,
  ContactBody,
  Conversation,
  FileBody,
  QuotedMessage,
  TokenBody,
  VideoBody,
} from './records'

export type ChatFields = {
  myId: number | null
  wsStatus: 'connecting' | 'open' | 'closed'
  /** In the order they are shown. */
  conversations: Conversation[]
  /** True if the last request for the list failed. */
  listFailed: boolean
  /** By conversation, in order. */
  msgs: Record<number, ChatMessage[]>
  /** By conversation; a missing one was never loaded. */
  groupLives: Record<number, GroupLive[]>
  /** By conversation: how often something about the group has changed. */
  groupChanges: Record<number, number>
  /** By conversation: the last message that has disappeared or was cleared. */
  goneUpTo: Record<number, number>
  /** By conversation and user: how far that user has read. */
  peerRead: Record<number, Record<number, number>>
  /** By conversation: the users who are typing now. */
  typing: Record<number, number[]>
  blockedIds: number[]
  friendReqCount: number
  lastStartError: string | null
  _ws: ImSocket | null
  _hydrated: boolean
  /** The conversation on screen. */
  activeConvId: number | null
  /** State of the newest messages of that conversation. "closed": the user is no longer a member. */
  history: 'loading' | 'ready' | 'failed' | 'closed'
}

/** The result of sending a message. `refused` is a text of the service. */
export type Sent = 'sent' | 'failed' | { refused: string; friendsOnly: boolean }

type CardTarget = { code: string } | { convId: number }

/** None of them throws. */
export type ChatActions = {
  setActiveConv(convId: number | null): void
  /** Reloads everything after a time without a connection. */
  resync(): void
  /** Repeats failed requests, and returns whether any are still pending. */
  catchUp(): boolean
  /** Shows the cached list until the service answers. */
  hydrate(): Promise<void>
  initWs(): Promise<void>
  stopWs(): void
  /** Clears all data of the account that was signed in. */
  reset(): void
  loadConversations(): Promise<void>
  /** The newest messages. */
  loadHistory(convId: number): Promise<void>
  /** Loads a page of older messages, and returns whether that worked. */
  loadMore(convId: number): Promise<boolean>
  loadGroupLives(convId: number): Promise<void>
  send(
    convId: number,
    text: string,
    quoted?: QuotedMessage | null,
    clientMsgId?: string,
    mentions?: number[],
  ): Promise<Sent>
  sendToken(convId: number, token: TokenBody): Promise<Sent>
  sendContact(convId: number, contact: ContactBody): Promise<Sent>
  sendCard(
    convId: number,
    type: 'live' | 'group',
    target: CardTarget,
  ): Promise<{ ok: true } | { ok: false; message: string }>
  /** Files shared by other apps may lack size, duration or name. */
  sendImage(convId: number, url: string, w?: number, h?: number): Promise<Sent>
  sendVoice(convId: number, url: string, durationMs: number): Promise<Sent>
  sendVideo(convId: number, url: string, fields: Partial<Omit<VideoBody, 'url'>>): Promise<Sent>
  sendFile(convId: number, url: string, fields: Partial<Omit<FileBody, 'url'>>): Promise<Sent>
  forwardMessage(convId: number, message: ChatMessage): Promise<Sent>
  /** Sends a failed message again. */
  retry(convId: number, clientMsgId: string): Promise<Sent>
  /** Deletes an unsent message. If it arrives all the same, it is recalled. */
  discard(convId: number, clientMsgId: string): void
  /** Resends all messages that found no connection. */
  resend(): void
  /** Marks the messages up to this one as read. */
  markRead(convId: number, seq: number): Promise<void>
  /** Returns whether it succeeded. */
  recall(convId: number, messageId: number): Promise<boolean>
  /** Hides a message on this device, after it was reported. */
  hideLocal(convId: number, messageId?: number, clientMsgId?: string): void
  /** Returns whether it succeeded. */
  clearHistory(convId: number): Promise<boolean>
  /** These return whether they succeeded. */
  pin(convId: number, pinned: boolean): Promise<boolean>
  mute(convId: number, muted: boolean): Promise<boolean>
  blockUser(userId: number): Promise<boolean>
  unblockUser(userId: number): Promise<boolean>
  loadBlocks(): Promise<void>
  loadFriendReqCount(): Promise<void>
  /** Opens the direct chat with a user. Returns null and sets `lastStartError` if that fails. */
  startChat(peer: { userId?: number; handle?: string }): Promise<number | null>
  totalUnread(): number
}

export type ChatState = ChatFields & ChatActions

export type GetChat = () => ChatState
export type SetChat = (
  part: Partial<ChatState> | ((state: ChatState) => Partial<ChatState>),
) => void
