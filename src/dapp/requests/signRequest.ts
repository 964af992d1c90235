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
  /** The app's own sentences read as such; an address is there to be compared and copied. */
  form?: 'sentence' | 'address' | 'data'
  /** A short remark under the value, such as whose address it is. */
  tag?: string
}

/** What is found out about a transaction while the sheet shows. */
export type ShownTransaction = {
  /** Key of the network. */
  chain: string
  /** Whose it is, where rights of others are weighed by what there is. */
  owner?: string
  /** The called contract of an EVM transaction. */
  contract?: string
  /** Of an order at a market that nobody can fill after an hour. */
  isShortOrder?: boolean
  /** Never fails: that nobody can tell is an answer, too. */
  foreseen: Promise<SimulationResult>
  fee?: Promise<TxFee>
  /** On what terms the service pays that fee; null when the user does. */
  sponsorship?: Promise<GasQuote | null>
}

/** What the sheet shows, already translated, and what the user's yes sets off. */
export type SignRequest = {
  title: string
  /** A large line above the rows. */
  headline?: string
  /** Chinese source texts. The user has to tick that most of them were read. */
  risks?: string[]
  transaction?: ShownTransaction
  rows: Row[]
  /** Folded away until somebody wants to see it: it decides nothing. */
  details?: Row[]
  vxIntent?: AiIntent | null
  /** For the usage record. */
  kind: 'approval' | 'contract' | 'sign'
  /** Signs what does no more than the sheet showed; the page gets the result. */
  run(terms: Terms): Promise<unknown>
}

/** A page's request with all that it is answered by, as it was when the page asked. */
export type Asked = {
  method: string
  params: unknown
  page: RequestingPage
  /** Host of the page. */
  host: string
  /** Connected by link: the host is whatever it says. */
  isLinked?: boolean
  isTrusted: boolean
  /** Null for a page that is not trusted. */
  vxIntent: AiIntent | null
  chain: string
  /** The wallet's EVM address, or an empty text. */
  address: string
  t(text: string): string
  /** Whether the page may see the wallet already. */
  isConnected(): Promise<boolean>
  /** The page no longer sees the wallet. */
  disconnect(): Promise<void>
  /** Gives the address in the request's family. Asks the user where needed; fails without a yes. */
  connect(): Promise<string>
  switchChain(key: string): void
  /** Lets a guest sign up. */
  invite(): void
  keys: SigningBridge
}

/** A request that somebody's keys have to answer. */
export type AskedToSign = Asked & {
  userId: number
  wallet: WalletRecord
  gasStatus: Promise<GasStatus | null>
}

/** Shows a request and, when the user agrees, runs it. */
export type Confirm = (request: SignRequest) => Promise<unknown>

/** Answers one request with several sheets; no other page can come in between. */
export type Series = (asked: AskedToSign, confirm: Confirm) => Promise<unknown>

/** How the requests of one family of chains are answered, by method. */
export type FamilyRequests = {
  /** One at a time, never without the user's word, and only for pages that may see the wallet. */
  signing: Readonly<Record<string, (asked: AskedToSign) => SignRequest | Promise<SignRequest>>>
  series?: Readonly<Record<string, Series>>
  /** Answered at once. */
  plain: Readonly<Record<string, (asked: Asked) => unknown>>
}

/** Lets a page see the wallet; a silent call asks nobody. */
export async function connectPage(asked: Asked): Promise<string> {
  const isSilent = paramsOf(asked).silent === true
  return isSilent && !(await asked.isConnected()) ? '' : asked.connect()
}

/** Nobody reads more than that, and showing it would keep the phone busy. */
const MAX_LENGTH = 300_000

/** Whatever a page wants signed travels as text. */
export function textOf(value: unknown): string {
  if (typeof value !== 'string' || value.length > MAX_LENGTH) throw new Error('不支持该请求')
  return value
}

/** The parameters of an EVM wallet. */
export const listOf = ({ params }: Asked): unknown[] => (Array.isArray(params) ? params : [])

export const paramsOf = ({ params }: Asked) => Object(params) as Record<string, unknown>
