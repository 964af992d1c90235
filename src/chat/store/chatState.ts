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
  /** The service did not answer the last request for the list. */
  listFailed: boolean
  /** By conversation, in order. */
  msgs: Record<number, ChatMessage[]>
  /** By conversation; a missing one was never loaded. */
  groupLives: Record<number, GroupLive[]>
  /** By conversation: how often something about the group has changed. */
  groupChanges: Record<number, number>
  /** By conversation: up to where my own messages have burnt or were cleared. */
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
  /** What the chat room shows. */
  activeConvId: number | null
  /** What became of loading its newest messages. */
  history: 'loading' | 'ready' | 'failed' | 'closed'
}

/** What became of a message. A refusal is a text of the service. */
export type Sent = 'sent' | 'failed' | { refused: string; friendsOnly: boolean }

type CardTarget = { code: string } | { convId: number }

/** None of them ever fails towards its caller. */
export type ChatActions = {
  setActiveConv(convId: number | null): void
  /** Brings the store up to date after a time without news. */
  resync(): void
  /** Tries again what has failed. Answers whether anything is still on its way. */
  catchUp(): boolean
  /** Shows the list of last time until the service answers. */
  hydrate(): Promise<void>
  initWs(): Promise<void>
  stopWs(): void
  /** Forgets everything of the account that was signed in, also on the device. */
  reset(): void
  loadConversations(): Promise<void>
  /** The newest messages. */
  loadHistory(convId: number): Promise<void>
  /** One page of older messages; false when it did not come. */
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
  /** What another app shares may come without its size, length or name. */
  sendImage(convId: number, url: string, w?: number, h?: number): Promise<Sent>
  sendVoice(convId: number, url: string, durationMs: number): Promise<Sent>
  sendVideo(convId: number, url: string, fields: Partial<Omit<VideoBody, 'url'>>): Promise<Sent>
  sendFile(convId: number, url: string, fields: Partial<Omit<FileBody, 'url'>>): Promise<Sent>
  forwardMessage(convId: number, message: ChatMessage): Promise<Sent>
  /** Sends a failed copy again. */
  retry(convId: number, clientMsgId: string): Promise<Sent>
  /** Deletes what was not received yet. On its way already, it is taken back once it arrives. */
  discard(convId: number, clientMsgId: string): void
  /** Sends everything again that found no connection. */
  resend(): void
  /** I have seen the messages up to this one. */
  markRead(convId: number, seq: number): Promise<void>
  /** Answers whether the service did it. */
  recall(convId: number, messageId: number): Promise<boolean>
  /** Hides a message on this device, after it was reported. */
  hideLocal(convId: number, messageId?: number, clientMsgId?: string): void
  /** Answers whether the service did it. */
  clearHistory(convId: number): Promise<boolean>
  /** These answer whether the service did it. */
  pin(convId: number, pinned: boolean): Promise<boolean>
  mute(convId: number, muted: boolean): Promise<boolean>
  blockUser(userId: number): Promise<boolean>
  unblockUser(userId: number): Promise<boolean>
  loadBlocks(): Promise<void>
  loadFriendReqCount(): Promise<void>
  /** The direct chat with a user; null with `lastStartError` when there is none. */
  startChat(peer: { userId?: number; handle?: string }): Promise<number | null>
  totalUnread(): number
}

export type ChatState = ChatFields & ChatActions

export type GetChat = () => ChatState
export type SetChat = (
  part: Partial<ChatState> | ((state: ChatState) => Partial<ChatState>),
) => void
