/**
 * The injected providers of each chain family: the flag that marks their messages, the global callback
 * for responses, and the prefix of their request IDs.
 */
export const FAMILIES = {
  trx: { flag: '__vxtrx', callback: '__vxTrxResolve', idPrefix: 't' },
  sol: { flag: '__vxsol', callback: '__vxSolResolve', idPrefix: 's' },
  sui: { flag: '__vxsui', callback: '__vxSuiResolve', idPrefix: 'u' },
  btc: { flag: '__vxbtc', callback: '__vxBtcResolve', idPrefix: 'b' },
  /** Its request IDs are plain numbers. */
  evm: { flag: '__vxdapp', callback: '__vxResolve', idPrefix: '' },
} as const

export type Family = keyof typeof FAMILIES

/** A request in plain words, as our own AI pages describe it. */
export type AiIntent = {
  source?: string
  verb?: { zh?: string }
  pay?: { amount?: string | number; symbol?: string }
  receive?: { est_amount?: string | number; symbol?: string }
  recipient?: { address?: string }
  chain?: string
  venue?: string
}

export type ProviderRequest = {
  family: Family
  id: number | string
  method: string
  /** An array for EVM, an object for other families. */
  params: unknown
  vxIntent: AiIntent | null
}

/** Code and data come from the node, or from `CODES`. */
export type Failure = { message: string; code: number; data?: unknown }

/** Error codes of EIP-1193, EIP-1474 and EIP-5792. */
export const CODES = {
  /** Rejected by the user. */
  refused: 4001,
  /** Not allowed for this account. */
  unauthorized: 4100,
  /** Unsupported method. Sites then try another one. */
  unsupported: 4200,
  /** Unknown network. Sites then offer to add it. */
  unknownChain: 4902,
  invalid: -32602,
  /** Any other error, such as a failed connection. */
  failed: -32000,
  /** Another request is open. Sites then retry later. */
  busy: -32002,
  /** The following codes concern batches of calls. */
  capability: 5700,
  chain: 5710,
  knownCalls: 5720,
  unknownCalls: 5730,
  tooManyCalls: 5740,
  atomic: 5760,
}

export const failure = (code: number, message: string): Error & Failure =>
  Object.assign(new Error(message), { code })

/** The page that sent a request. Responses only go to this page. */
export type RequestingPage = {
  /** Origin reported by the platform. */
  origin: string
  /** ID of the tab. */
  tab: string
  /** Aborted when the page is closed or has navigated. */
  signal: AbortSignal
  reply(request: ProviderRequest, error: Failure | null, result?: unknown): void
  /** Runs a script in the page, without a retry. */
  inject(script: string): void
}
