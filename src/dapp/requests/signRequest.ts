import type { SimulationResult } from '../../../workers/chains/simulationResult'
import type { Terms } from '../../../workers/chains/terms'
import type { SigningBridge } from '../../account/keys/bridge'
import type { WalletRecord } from '../../account/session'
import type { GasQuote, GasStatus } from '../../api/wallet'
import type { AiIntent, RequestingPage } from '../protocol'
import type { TxFee } from './txFee'

export type Row = {
  k: string
  v: string
  warn?: boolean
  /** Sentences are set as text. Addresses can be copied and compared. */
  form?: 'sentence' | 'address' | 'data'
  /** A short note below the value, such as the name of an address. */
  tag?: string
}

/** Facts about a transaction that load while the sheet is open. */
export type ShownTransaction = {
  /** Chain key. */
  chain: string
  /** The wallet's address, to compare approvals with its balance. */
  owner?: string
  /** The called contract of an EVM transaction. */
  contract?: string
  /** Whether an order expires within an hour. */
  isShortOrder?: boolean
  /** Never rejects. An unknown result is a result, too. */
  simulation: Promise<SimulationResult>
  fee?: Promise<TxFee>
  /** The service's offer to pay the fee. Null if the user pays. */
  sponsorship?: Promise<GasQuote | null>
}

/** Content of the sheet, already translated, and the action that follows the confirmation. */
export type SignRequest = {
  title: string
  /** A large line above the rows. */
  headline?: string
  /** Chinese source texts. Most of them require a tick. */
  risks?: string[]
  transaction?: ShownTransaction
  rows: Row[]
  /** Collapsed by default. */
  details?: Row[]
  vxIntent?: AiIntent | null
  /** For the usage statistics. */
  kind: 'approval' | 'contract' | 'sign'
  /** Signs, unless the result would exceed the terms. Returns the response for the site. */
  run(terms: Terms): Promise<unknown>
}

/** A site's request with the context at the time it was made. */
export type SiteRequest = {
  method: string
  params: unknown
  page: RequestingPage
  /** Host of the page. */
  host: string
  /** Connected through WalletConnect, where sites can claim any host. */
  isLinked?: boolean
  isTrusted: boolean
  /** Null unless the page is trusted. */
  vxIntent: AiIntent | null
  chain: string
  /** The wallet's EVM address, or an empty string. */
  address: string
  t(text: string): string
  /** Whether the site is connected. */
  isConnected(): Promise<boolean>
  /** Disconnects the site. */
  disconnect(): Promise<void>
  /**
   * Returns the address for the request's chain. Asks the user if necessary, and throws without
   * consent.
   */
  connect(): Promise<string>
  switchChain(key: string): void
  /** Opens the sign-up for guests. */
  invite(): void
  keys: SigningBridge
}

/** A request that needs the wallet's keys. */
export type SigningSiteRequest = SiteRequest & {
  userId: number
  wallet: WalletRecord
  gasStatus: Promise<GasStatus | null>
}

/** Shows a request, and runs it after the user's confirmation. */
export type Confirm = (request: SignRequest) => Promise<unknown>

/** Answers one request with several sheets. No other site can interrupt it. */
export type Series = (request: SigningSiteRequest, confirm: Confirm) => Promise<unknown>

/** Request handlers of a chain family, by method. */
export type FamilyRequests = {
  /** Handled one at a time, with the user's confirmation, and only for connected sites. */
  signing: Readonly<
    Record<string, (request: SigningSiteRequest) => SignRequest | Promise<SignRequest>>
  >
  series?: Readonly<Record<string, Series>>
  /** Answered immediately. */
  plain: Readonly<Record<string, (request: SiteRequest) => unknown>>
}

/** Connects a site. With `silent`, it only succeeds if the site is connected already. */
export async function connectPage(request: SiteRequest): Promise<string> {
  const isSilent = paramsOf(request).silent === true
  return isSilent && !(await request.isConnected()) ? '' : request.connect()
}

/** In characters. Longer messages would slow down the phone. */
const MAX_LENGTH = 300_000

/** Returns a parameter that has to be a string. */
export function textOf(value: unknown): string {
  if (typeof value !== 'string' || value.length > MAX_LENGTH) throw new Error('不支持该请求')
  return value
}

/** Parameters of EVM requests. */
export const listOf = ({ params }: SiteRequest): unknown[] => (Array.isArray(params) ? params : [])

export const paramsOf = ({ params }: SiteRequest) => Object(params) as Record<string, unknown>
