import { requestId } from '../api/transport'
import { Gas, type GasQuote } from '../api/wallet'

type Request = Omit<Parameters<typeof Gas.authorize>[0], 'orderId'>
type Granted = { authorizeId: string; quote: GasQuote; at: number; fee: number }

/** Soon after, the service no longer pays under an earlier authorisation. */
const AUTHORIZATION_LIFETIME_MS = 8 * 60_000

/** Authorisations that no transaction has used yet, by what they are for. */
const unused = new Map<string, Granted>()
/** Names of those that nobody answered: asked for again, one is charged once. */
const unanswered = new Map<string, { id: string; at: number }>()

const feeOf = ({ estGasNative = '0' }: Request) => Number(estGasNative)
/** By so much a fee may rise under an authorisation that the gas balance pays for. */
const FEE_MARGIN = 1.25

// The fee is estimated anew with every try.
const subjectOf = ({ estGasNative: _, ...subject }: Request) =>
  JSON.stringify(Object.entries(subject).sort())

/** What a cancelled try has left for the next one: nothing is charged or counted twice. */
export function reusableAuthorization(request: Request): Granted | undefined {
  const granted = unused.get(subjectOf(request))
  if (!granted || Date.now() - granted.at >= AUTHORIZATION_LIFETIME_MS) return undefined
  const isEnough = granted.quote.mode === 'free' || feeOf(request) <= granted.fee * FEE_MARGIN
  return isEnough ? granted : undefined
}

/** The authorisation under which the service pays the network fee. Nothing: then the user pays. */
export async function authorizeGas(request: Request): Promise<string | undefined> {
  const earlier = reusableAuthorization(request)
  if (earlier) return earlier.authorizeId
  const subject = subjectOf(request)
  const before = unanswered.get(subject)
  const order =
    before && Date.now() - before.at < AUTHORIZATION_LIFETIME_MS
      ? before
      : { id: requestId(), at: Date.now() }
  unanswered.set(subject, order)
  try {
    const answer = await Gas.authorize({ ...request, orderId: order.id })
    unanswered.delete(subject)
    if (!answer?.ok || !answer.authorizeId) return undefined
    const { authorizeId, ...quote } = answer
    unused.set(subject, { authorizeId, quote, at: Date.now(), fee: feeOf(request) })
    return authorizeId
  } catch {
    return undefined
  }
}

/** Tells which transaction used an authorisation. It is on its way, and nothing can change that. */
export function settleGas(authorizeId: string, txHash: string): void {
  for (const [subject, granted] of unused) {
    if (granted.authorizeId === authorizeId) unused.delete(subject)
  }
  Gas.settle(authorizeId, txHash).catch(() => {})
}

/**
 * Pays with a transaction whose network fee the service has offered to pay. Where it does not keep to
 * that, `pay` gets 0 as the fee: whoever was promised that it is free is asked before it costs anything.
 */
export async function withGasPaid<Sent extends { txHash: string }>(
  request: Request | undefined,
  pay: (fee?: 0) => Promise<Sent>,
): Promise<Sent> {
  const authorizeId = request && (await authorizeGas(request))
  const sent = await pay(request && !authorizeId ? 0 : undefined)
  if (authorizeId) settleGas(authorizeId, sent.txHash)
  return sent
}
