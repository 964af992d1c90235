/** What passes between a page in the browser and the app. */

/**
 * Each of the injected wallets: the mark by which a page's message says that it was made with it, the
 * page's global that takes the answer, and what the names of its calls begin with.
 */
export const FAMILIES = {
  trx: { flag: '__vxtrx', answer: '__vxTrxResolve', letter: 't' },
  sol: { flag: '__vxsol', answer: '__vxSolResolve', letter: 's' },
  sui: { flag: '__vxsui', answer: '__vxSuiResolve', letter: 'u' },
  btc: { flag: '__vxbtc', answer: '__vxBtcResolve', letter: 'b' },
  /** Its calls have numbers alone. */
  evm: { flag: '__vxdapp', answer: '__vxResolve', letter: '' },
} as const

export type Family = keyof typeof FAMILIES

/** What the product's own AI pages say, in plain words, about a request. */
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
  /** A list from the EVM wallet, a record from the others. */
  params: unknown
  vxIntent: AiIntent | null
}

/** Code and data are the node's own, or known to all EVM pages. */
export type Failure = { message: string; code: number; data?: unknown }

/** What EVM pages know. */
export const CODES = {
  /** The user said no. */
  refused: 4001,
  /** Not for this account. */
  unauthorized: 4100,
  /** No such method here: pages try another way. */
  unsupported: 4200,
  /** The network could be added. */
  unknownChain: 4902,
  invalid: -32602,
  /** Whatever has no code of its own, such as a service that cannot be reached. */
  failed: -32000,
  /** Another request is open: pages ask again later. */
  busy: -32002,
  /** Of calls that a page hands over together. */
  capability: 5700,
  chain: 5710,
  knownCalls: 5720,
  unknownCalls: 5730,
  tooManyCalls: 5740,
  atomic: 5760,
}

export const failure = (code: number, message: string): Error & Failure =>
  Object.assign(new Error(message), { code })

/** One page as the requests see it. Answers go to the page that asked, whatever tab shows by then. */
export type RequestingPage = {
  /** Of the site that asks, as the platform names it. */
  origin: string
  /** Where it shows, to whatever address it moves. */
  tab: string
  /** Aborted once the page has left its tab: nobody waits for the answer any more. */
  gone: AbortSignal
  reply(request: ProviderRequest, error: Failure | null, result?: unknown): void
  /** Runs a script in the page once. */
  inject(script: string): void
}
