import type { FastifyInstance, FastifyRequest } from 'fastify'
import type { Database } from 'libsql'

/** What the parts of the local service share. Each part fills in its own member. */
export type Service = {
  app: FastifyInstance
  db: Database
  /** Folder of the local data: the database, chain states, uploads. */
  dataDir: string
  /** The one origin of app, APIs and key-worker pages, such as http://localhost:8080. */
  origin: string
  accounts: Accounts
  wallets: Wallets
  chains: Chains
}

export type Tier = 'otp' | 'passkey'

export type Session = { token: string; userId: number; email: string; tier?: Tier }

/** An e-mail address that was proved with a one-time code. */
export type CodeHolder = { email: string; purpose: string; userId: number | null }

export type Accounts = {
  /** The session of a request; answers 401 when there is none. */
  session(request: FastifyRequest): Session
  /** Whoever holds a temporary token. It stays usable until it expires. */
  codeHolder(tempToken: string): CodeHolder | null
  /** The account of an address; created when there is none. */
  accountFor(email: string): { userId: number; isNew: boolean }
  /** Opens a session and answers its token. */
  open(userId: number, request: FastifyRequest, tier?: Tier): string
  /** Runs when an account is deleted, so that every part can forget it. */
  onDelete(listener: (userId: number) => void): void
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
  holding(address: string): StoredWallet[]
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

export type Chains = {
  /** What an address map holds on every chain, lazily started chains included. */
  holdings(wallet: Pick<StoredWallet, 'addresses' | 'addressList'>): Promise<Holding[]>
  /** Newest first. */
  history(wallet: Pick<StoredWallet, 'addresses' | 'addressList'>): Promise<Movement[]>
  status(
    chain: string,
    hash: string,
  ): Promise<{ status: Movement['status']; confirmations: number }>
  /** Money from nowhere. */
  fund(gift: { chain: string; address: string; token?: string; amount: string }): Promise<void>
  /** A little of everything for a new wallet, so that every chain can be tried at once. */
  welcome(wallet: StoredWallet): Promise<void>
  /** Runs for each address whose holding of one coin or token changed. */
  onChange(listener: (change: Holding & { address: string }) => void): void
  close(): Promise<void>
}
