import type { FastifyRequest } from 'fastify'
import type { MoneyPlace } from '../src/api/account'
import type { Database } from './db'
import type { idempotency } from './idempotency'
import type { LangCode } from './language'
import type { IsWithinLimit } from './limits'
import type { App } from './requests'

/** What the areas of the service share. Each area adds its own member. */
export type Service = {
  app: App
  db: Database
  /** Folder of the database, the local chains and uploads. */
  dataDir: string
  /** The origin of the app, its APIs and the key pages, such as http://localhost:8080. */
  origin: string
  /** Counts an action, and returns whether it is within the limit in limits.ts. */
  isWithinLimit: IsWithinLimit
  once: ReturnType<typeof idempotency>
  accounts: Accounts
  money: Money
  wallets: Wallets
  chains: Chains
  payouts: Payouts
  people: People
  uploads: Uploads
  chat: Chat
  packets: Packets
  exchange: Exchange
  rooms: Rooms
}

export type Tier = 'otp' | 'passkey'

export type Session = {
  /** Stays the same when the device signs in again with a passkey and gets a new token. */
  sessionId: number
  token: string
  userId: number
  email: string
  tier?: Tier
}

/** An e-mail address that was verified with a code. */
type VerifiedEmail = { email: string; purpose: string; userId: number | null }

export type Accounts = {
  /**
   * Returns the session of a request, or of a web socket's token given as a header. Throws 401 without
   * one.
   */
  session(request: Pick<FastifyRequest, 'headers'>): Session
  /** Whether a session is still valid. Check this in everything that outlives a request. */
  isSignedIn(sessionId: number): boolean
  /** Returns the owner of a temporary token, which can be used until it expires. */
  readTempToken(tempToken: string): VerifiedEmail | null
  /** Returns the account of an e-mail address, or creates one. */
  accountFor(email: string): { userId: number; isNew: boolean }
  /**
   * Creates a session and returns its token. If a passkey renews a session without an e-mail code, it
   * keeps its original age: important changes then need a new code.
   */
  openSession(userId: number, request: FastifyRequest, tier?: Tier, byEmail?: boolean): string
  /** The user's language. */
  languageOf(userId: number): LangCode
  /** Called when an account is deleted. Each area must delete its data of the user. */
  onDelete(listener: (userId: number, email: string) => void): void
  /** Called when a device signs itself out, but not when another device does so. */
  onLogout(listener: (sessionId: number) => void): void
}

type Dollars = number | null

export type Money = {
  /** Adds a place where users can have money, which they would lose with their account. */
  add(place: MoneyPlace, usdOf: (userId: number) => Dollars | Promise<Dollars>): void
  /** Returns the user's money in all places, with null for unknown amounts. */
  of(userId: number): Promise<{ place: MoneyPlace; usd: Dollars }[]>
}

export type WalletAddress = { family: string; address: string; subtype?: string }

export type StoredWallet = {
  id: number
  userId: number
  label: string
  scheme: 'dkls23_2of3' | 'privatekey'
  hdIndex: number
  /** Addresses by chain family: EVM, TRX, SOL, BTC, BTC_TR, SUI. */
  addresses: Record<string, string>
  addressList: WalletAddress[]
}

export type Wallets = {
  of(userId: number): StoredWallet[]
  get(walletId: number): StoredWallet | null
  /** Returns all wallets with this address. EVM addresses ignore the letter case. */
  withAddress(address: string): StoredWallet[]
  /**
   * Returns the addresses whose keys the user has proven to own. Anybody could add the address of a rich
   * wallet.
   */
  proven(userId: number): WalletAddress[]
  /**
   * Whether a wallet was added within the last day to an account that already had others, or was older
   * than a day. An attacker with a stolen session could have added it. The owner was notified, and needs
   * time to react before the wallet can receive money.
   */
  isNew(walletId: number): boolean
  /**
   * Returns the EVM address for a payment to a user: the chosen wallet, or else the first one. Returns
   * null if the amount is too large for a new wallet and there is no other. Only proven wallets are paid,
   * because each can receive a gift once: otherwise, anybody could add the wallet and use up its gift.
   */
  payoutAddress(userId: number, usd: number, chosenId?: number): string | null
  /** Whether a deleted account with this e-mail address had wallets that its recovery code can restore. */
  hasRecoverable(email: string): boolean
  /** Called after a wallet was added or got new addresses. */
  onChange(listener: (wallet: StoredWallet) => void): void
}

/** Amounts are exact decimal numbers in whole units, such as "0.1". */
export type Holding = {
  chain: string
  symbol: string
  /** Empty for the native coin. */
  tokenAddress: string
  decimals: number
  amount: string
}

export type Movement = {
  chain: string
  hash: string
  from: string
  to: string
  symbol: string
  tokenAddress: string
  amount: string
  /** Milliseconds. */
  at: number
  status: 'pending' | 'confirmed' | 'failed'
  approval?: { spender: string; amount: string }
}

/** A transaction, with the time when it was first sent. */
export type HistoryEntry = Pick<Movement, 'chain' | 'hash' | 'at'>

export type Chains = {
  /** Returns a wallet's holdings on all chains. Starts chains that aren't running yet. */
  holdings(wallet: Pick<StoredWallet, 'addresses' | 'addressList'>): Promise<Holding[]>
  /** Newest first. */
  history(wallet: Pick<StoredWallet, 'addresses' | 'addressList'>): Promise<Movement[]>
  /** Returns the newest transactions of a wallet and their total number. */
  newest(
    wallet: Pick<StoredWallet, 'addresses' | 'addressList'>,
    most: number,
  ): { list: HistoryEntry[]; total: number }
  /** Returns the transfers to and from a wallet in a transaction. */
  movements(
    wallet: Pick<StoredWallet, 'addresses' | 'addressList'>,
    transaction: Pick<Movement, 'chain' | 'hash'>,
  ): Movement[]
  status(
    chain: string,
    hash: string,
  ): Promise<{ status: Movement['status']; confirmations: number }>
  /**
   * Returns the result of a transaction. An unknown one never ran and can be sent again. A failed one ran
   * without moving money.
   */
  outcome(chain: string, hash: string): Movement['status'] | 'unknown'
  /**
   * Calls `read` for all finished transactions, in order and exactly once, even after restarts. Its
   * database changes and its position are saved in the same transaction. Returns a function that processes
   * new transactions immediately.
   */
  processFinished(reader: string, read: (movements: Movement[]) => void): () => void
  /** Validates an address, including its checksum. "EVM" stands for all EVM chains. */
  isAddress(chain: string, address: string): boolean
  /**
   * Creates test funds. Native coins and EVM tokens are written immediately, in the caller's database
   * transaction.
   */
  fund(gift: { chain: string; address: string; token?: string; amount: string }): Promise<void>
  /**
   * Pays the fees of an address's next transactions for a few minutes, up to this amount. Written
   * immediately, in the caller's database transaction. Each `name` can be used once.
   */
  lendFee(credit: { name: string; chain: string; address: string; amount: string }): Promise<void>
  /** Ends the fee credit after its transaction was sent. */
  endFee(name: string): void
  /** Returns the fees paid with a credit, in the chain's coin, or null while more can follow. */
  paidFee(chain: string, name: string): string | null
  /** Adds some test funds on each chain to a new wallet. */
  addStarterBalances(wallet: StoredWallet): Promise<void>
  /** Called for each changed balance of an address. */
  onChange(listener: (change: Holding & { address: string }) => void): void
  close(): Promise<void>
}

export type Payment = {
  /** The purpose of the payment. Each reason is paid only once. */
  reason: string
  /** The hot wallet that pays. Each has its own keys. */
  purse: string
  chain: string
  to: string
  /** Contract or mint. Empty for the native coin. */
  token: string
  units: bigint
  /** Calls the EVM contract `to` with this data. */
  data?: `0x${string}`
}

export type Payouts = {
  /**
   * Schedules a payment in the caller's database transaction. It is then made even if the service
   * restarts.
   */
  pay(payment: Payment): void
  /** Returns the reason of one of the service's transactions. */
  reasonOf(hash: string): string | null
  find(reason: string): { status: 'open' | 'paid' | 'failed'; hash: string | null } | null
  /**
   * Returns the total of all gifts to an address in dollars, without payments in exchange for something,
   * such as swaps.
   */
  giftsTo(address: string): number
  /** Called for each payment that finally failed, in the same database transaction. */
  onFailure(listener: (reason: string) => void): void
}

export type Person = {
  userId: number
  handle: string
  displayName: string | null
  avatarUrl: string | null
  verified: boolean
  official: boolean
}

/** Profiles, followers and blocked users. */
export type People = {
  /**
   * Returns a user's profile, and creates it with a unique handle if needed. Deleted users have an empty
   * handle.
   */
  person(userId: number): Person
  idOf(handle: string): number | null
  follows(userId: number, otherId: number): boolean
  follow(userId: number, otherId: number): void
  /** Whether one of the users has blocked the other, in the feed or in chat. */
  hasBlock(userId: number, otherId: number): boolean
  /** Saves the profile of somebody without an account. Users with an account keep their own profile. */
  saveExternalProfile(person: Person): void
  /** Adds fields such as `stats` and `valuation` to responses with a profile. */
  onProfile(addition: ProfileAddition): void
}

export type SocialPrivacy = {
  dm: 'all' | 'following' | 'friends' | 'off'
  pnl: 'pct' | 'amount' | 'hidden'
  holdings: 'none' | 'who' | 'amount'
}

/** `readerId` is null for guests. It can be the profile's own user. */
export type ProfileAddition = (
  profile: { userId: number; privacy: SocialPrivacy; showAddress: boolean },
  readerId: number | null,
) => object | Promise<object>

export type Uploads = {
  /**
   * Saves a file under a random name and returns its URL on the origin for untrusted content. Detects the
   * file type from the content, not from the client's information.
   */
  save(bytes: Buffer, file: { ownerId: number; name?: string }): string
  /** Whether a value from a client is the URL of an uploaded file. */
  isUpload(address: unknown): address is string
  /** Whether a value from a client is the URL of an uploaded picture that is small enough for lists. */
  isSmallPicture(address: unknown): address is string
  /** Deletes a file if this user owns it. */
  delete(address: unknown, ownerId: number): void
}

export type ChatMessage = {
  id: number
  convId: number
  seq: number
  /** 0 for messages of the service. */
  senderId: number
  type: string
  body: string | null
  createdAt: string
}

type ChatGroup = {
  convId: number
  code: string
  title: string
  avatarUrl: string | null
  intro: string | null
  memberCount: number
}

export type Chat = {
  /**
   * Saves a message and sends it to all members of the conversation. `values` fill the placeholders of a
   * Chinese source text, which each member sees in their own language. For "live" messages, the body only
   * needs the room's code.
   */
  post(
    message: Pick<ChatMessage, 'convId' | 'senderId' | 'type' | 'body'> & {
      values?: Record<string, string>
    },
  ): ChatMessage
  members(convId: number): number[]
  role(convId: number, userId: number): 'owner' | 'admin' | 'member' | null
  group(convId: number): ChatGroup | null
  /** Throws a ServiceError if a user may not write in a conversation. Check this before moving money. */
  checkMayWrite(convId: number, userId: number): void
  /** Joins a group or requests to join it. Throws a ServiceError if refused. */
  join(convId: number, userId: number): Promise<'joined' | 'pending'>
  /** Whether somebody has to approve new members. */
  needsApproval(convId: number, userId: number): boolean
  /** Returns the direct chat of two users, or creates it. */
  directChat(userId: number, otherId: number): number
  /** Updates the direct chats of a user whose name or picture has changed. */
  notifyProfileChange(userId: number): void
  /** Sends an event to all connected devices of these users. */
  push(userIds: number[], frame: { type: string; [field: string]: unknown }): void
}

export type Exchange = {
  /** Returns the funds of an EVM address on the exchange, including open positions but not trial funds. */
  heldUsd(address: string): number
}

export type Packets = {
  /** Returns the data for a post with a red packet, or null if nobody can claim from it. */
  card(packetId: number): Record<string, unknown> | null
}

export type Room = {
  id: number
  code: string
  title: string
  coverUrl: string | null
  hostUserId: number
  status: string
  groupId: number | null
}

export type Rooms = {
  byCode(code: string): Room | null
  /** Finds a room by the ID that red packets refer to. */
  byId(roomId: number): Room | null
  members(roomId: number): number[]
  /** Whether a user may not write in the room's chat. */
  isMuted(roomId: number, userId: number): boolean
  /** Returns the live rooms of a chat group. */
  ofGroup(convId: number): Room[]
  /** Whether a user is in a live room that shows the group. */
  isInRoomOfGroup(convId: number, userId: number): boolean
  /** Saves a message in the room's chat and sends it to everybody there. */
  postMessage(roomId: number, line: { userId: number; kind: string; content: string }): void
  push(roomId: number, frame: { type: string; [field: string]: unknown }): void
}
