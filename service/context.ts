import type { FastifyRequest } from 'fastify'
import type { MoneyPlace } from '../src/api/account'
import type { Database } from './db'
import type { idempotency } from './idempotency'
import type { LangCode } from './language'
import type { IsWithinLimit } from './limits'
import type { App } from './requests'

/** What the parts of the local service share. Each part fills in its own member. */
export type Service = {
  app: App
  db: Database
  /** Folder of the local data: the database, chain states, uploads. */
  dataDir: string
  /** The one origin of app, APIs and key-worker pages, such as http://localhost:8080. */
  origin: string
  /** Whether one thing more of a kind that limits.ts names is fine for somebody. */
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
  /** Stays the same while a device proves more about itself and gets newer tokens. */
  sessionId: number
  token: string
  userId: number
  email: string
  tier?: Tier
}

/** An e-mail address that was proved with a one-time code. */
type VerifiedEmail = { email: string; purpose: string; userId: number | null }

export type Accounts = {
  /** The session of a request, or of a socket's token as a header; answers 401 when there is none. */
  session(request: Pick<FastifyRequest, 'headers'>): Session
  /** Whether a session goes on: whatever outlives a request has to ask. */
  isSignedIn(sessionId: number): boolean
  /** Whoever holds a temporary token. It stays usable until it expires. */
  readTempToken(tempToken: string): VerifiedEmail | null
  /** The account of an address; created when there is none. */
  accountFor(email: string): { userId: number; isNew: boolean }
  /**
   * Opens a session and answers its token. One that a passkey renews, and no e-mailed code, gets no
   * younger: what only the owner may do takes a new code.
   */
  openSession(userId: number, request: FastifyRequest, tier?: Tier, byEmail?: boolean): string
  /** The language that somebody reads. */
  languageOf(userId: number): LangCode
  /** Runs when an account is deleted, so that every part can forget it. */
  onDelete(listener: (userId: number, email: string) => void): void
  /** Runs when a device signs itself out, not when another one does that to it. */
  onLogout(listener: (sessionId: number) => void): void
}

type Dollars = number | null

export type Money = {
  /** Each area answers for its own place: what a user has there, and would lose with the account. */
  add(place: MoneyPlace, usdOf: (userId: number) => Dollars | Promise<Dollars>): void
  /** All of it; null where it is not known now. */
  of(userId: number): Promise<{ place: MoneyPlace; usd: Dollars }[]>
}

export type WalletAddress = { family: string; address: string; subtype?: string }

export type StoredWallet = {
  id: number
  userId: number
  label: string
  scheme: 'dkls23_2of3' | 'privatekey'
  hdIndex: number
  /** Address by family: EVM, TRX, SOL, BTC, BTC_TR, SUI. */
  addresses: Record<string, string>
  addressList: WalletAddress[]
}

export type Wallets = {
  of(userId: number): StoredWallet[]
  get(walletId: number): StoredWallet | null
  /** Every wallet that holds an address (EVM addresses in any letter case). */
  withAddress(address: string): StoredWallet[]
  /** The addresses whose keys a user surely has: anybody can store the address of a rich one. */
  proven(userId: number): WalletAddress[]
  /**
   * Whether a wallet joined an account within a day that had others, or had done without for longer.
   * Somebody with a stolen session could have added it: the owner was told, and needs the time to act
   * before money can go there.
   */
  isNew(walletId: number): boolean
  /**
   * Where the service pays a user so many dollars on EVM chains: into the wallet that the user chose, or
   * else into the first one. New ones get small sums only; null while there is no other for a larger one.
   * Each wallet has one share of a gift, so it has to be surely the user's: anybody could list it and have
   * its share used up.
   */
  payoutAddress(userId: number, usd: number, chosenId?: number): string | null
  /** Whether a deleted account of this address left wallets that its recovery code brings back. */
  hasRecoverable(email: string): boolean
  /** Runs after a wallet was stored or got further addresses. */
  onChange(listener: (wallet: StoredWallet) => void): void
}

/** Amounts are exact decimal texts in whole units, as in "0.1". */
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

/** A transaction, by when it was first sent. */
export type HistoryEntry = Pick<Movement, 'chain' | 'hash' | 'at'>

export type Chains = {
  /** What an address map holds on every chain, lazily started chains included. */
  holdings(wallet: Pick<StoredWallet, 'addresses' | 'addressList'>): Promise<Holding[]>
  /** Newest first. */
  history(wallet: Pick<StoredWallet, 'addresses' | 'addressList'>): Promise<Movement[]>
  /** So many of the newest transactions of a wallet, and how many it has in all. */
  newest(
    wallet: Pick<StoredWallet, 'addresses' | 'addressList'>,
    most: number,
  ): { list: HistoryEntry[]; total: number }
  /** What a transaction did to a wallet. */
  movements(
    wallet: Pick<StoredWallet, 'addresses' | 'addressList'>,
    transaction: Pick<Movement, 'chain' | 'hash'>,
  ): Movement[]
  status(
    chain: string,
    hash: string,
  ): Promise<{ status: Movement['status']; confirmations: number }>
  /**
   * What became of a transaction. One that is unknown never ran, and may be sent again; one that
   * failed did run, and moved nothing.
   */
  outcome(chain: string, hash: string): Movement['status'] | 'unknown'
  /**
   * Shows a reader every transaction that ended, in order and each once, also across restarts. What
   * the reader writes into the database is kept together with how far it has read. Answers what
   * makes the reader catch up at once.
   */
  processFinished(reader: string, read: (movements: Movement[]) => void): () => void
  /** By a chain's own rules, down to the checksum; "EVM" stands for all chains of that kind. */
  isAddress(chain: string, address: string): boolean
  /** Money from nowhere. Coins and EVM tokens are written at once, in the caller's transaction. */
  fund(gift: { chain: string; address: string; token?: string; amount: string }): Promise<void>
  /**
   * Pays the fees of an address's next transactions, up to so many coins and for some minutes. It is
   * written at once, in the caller's transaction. `name` says what for, and is lent to only once.
   */
  lendFee(credit: { name: string; chain: string; address: string; amount: string }): Promise<void>
  /** What a fee was lent for was sent. */
  endFee(name: string): void
  /** What the fee lent under this name came to, in coins of its chain; null while more can follow. */
  paidFee(chain: string, name: string): string | null
  /** A little of everything for a new wallet, so that every chain can be tried at once. */
  addStarterBalances(wallet: StoredWallet): Promise<void>
  /** Runs for each address whose holding of one coin or token changed. */
  onChange(listener: (change: Holding & { address: string }) => void): void
  close(): Promise<void>
}

export type Payment = {
  /** What it is for. However often it is asked for, a reason is paid once. */
  reason: string
  /** Whose money it is: each purse has keys of its own. */
  purse: string
  chain: string
  to: string
  /** Contract or mint; empty for the chain's own coin. */
  token: string
  units: bigint
  /** A call of `to`, where that is an EVM contract. */
  data?: `0x${string}`
}

export type Payouts = {
  /**
   * Takes on a payment, in the database transaction that notes what it is for. From then on it is
   * made, whatever happens to the service.
   */
  pay(payment: Payment): void
  /** What a transaction of the service was for. */
  reasonOf(hash: string): string | null
  find(reason: string): { status: 'open' | 'paid' | 'failed'; hash: string | null } | null
  /** In dollars, all payments to an address that it had not paid for itself, as with a swap. */
  giftsTo(address: string): number
  /** Runs for each payment that its recipient never takes, in the transaction that gives it up. */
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

/** Who everybody is, and who follows whom. */
export type People = {
  /**
   * Every account has a profile with a handle of its own, made when it is first asked for. Whoever
   * deleted the account has an empty handle.
   */
  person(userId: number): Person
  idOf(handle: string): number | null
  follows(userId: number, otherId: number): boolean
  follow(userId: number, otherId: number): void
  /** Somebody blocked the other, in the feed or in chat. */
  hasBlock(userId: number, otherId: number): boolean
  /** Gives somebody without an account a profile: whoever has an account keeps the own one. */
  saveExternalProfile(person: Person): void
  /** Adds fields such as `stats` and `valuation` to the answers that hold a profile. */
  onProfile(addition: ProfileAddition): void
}

export type SocialPrivacy = {
  dm: 'all' | 'following' | 'friends' | 'off'
  pnl: 'pct' | 'amount' | 'hidden'
  holdings: 'none' | 'who' | 'amount'
}

/** `readerId` is null for a guest, and the user's own id for the own profile. */
export type ProfileAddition = (
  profile: { userId: number; privacy: SocialPrivacy; showAddress: boolean },
  readerId: number | null,
) => object | Promise<object>

export type Uploads = {
  /**
   * Keeps a file under a random name on the strangers' origin and answers its address. What it is
   * gets judged by its content, never by what its sender says.
   */
  save(bytes: Buffer, file: { ownerId: number; name?: string }): string
  /** Whether an address that somebody sent is one of a kept file. */
  isUpload(address: unknown): address is string
  /** The same of a picture that lists may show. */
  isSmallPicture(address: unknown): address is string
  /** Deletes a file of this owner. */
  delete(address: unknown, ownerId: number): void
}

export type ChatMessage = {
  id: number
  convId: number
  seq: number
  /** 0 is the service itself. */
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
   * Writes a message into a conversation and shows it to all its members. `values` fill the
   * placeholders of a Chinese source text, which everybody reads in the own language. A "live"
   * message needs a body with the room's code only.
   */
  post(
    message: Pick<ChatMessage, 'convId' | 'senderId' | 'type' | 'body'> & {
      values?: Record<string, string>
    },
  ): ChatMessage
  members(convId: number): number[]
  role(convId: number, userId: number): 'owner' | 'admin' | 'member' | null
  group(convId: number): ChatGroup | null
  /** Refuses with a ServiceError when a user may not write there: ask before money moves. */
  checkMayWrite(convId: number, userId: number): void
  /** Joins, or asks to where the owner decides. Refused with a ServiceError. */
  join(convId: number, userId: number): Promise<'joined' | 'pending'>
  /** Whether somebody who joins has to be let in. */
  needsApproval(convId: number, userId: number): boolean
  /** The direct chat of two people, made when there is none. */
  directChat(userId: number, otherId: number): number
  /** Somebody has another name or picture: their direct chats show it at once. */
  notifyProfileChange(userId: number): void
  /** Sends an event to everybody of these who is connected. */
  push(userIds: number[], frame: { type: string; [field: string]: unknown }): void
}

export type Exchange = {
  /** What an EVM address has there, open positions included; trial funds are nobody's. */
  heldUsd(address: string): number
}

export type Packets = {
  /** What a post needs to carry a packet; null unless people can grab from it. */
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
  /** By the id that red packets name. */
  byId(roomId: number): Room | null
  members(roomId: number): number[]
  /** Whether somebody may not write in the room's chat. */
  isMuted(roomId: number, userId: number): boolean
  /** The rooms that are live in a chat group. */
  ofGroup(convId: number): Room[]
  /** Whether somebody is in a live room that shows the group. */
  isInRoomOfGroup(convId: number, userId: number): boolean
  /** Writes a line into a room's chat and shows it to everybody there. */
  postMessage(roomId: number, line: { userId: number; kind: string; content: string }): void
  push(roomId: number, frame: { type: string; [field: string]: unknown }): void
}
