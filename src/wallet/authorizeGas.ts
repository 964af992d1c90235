import { requestId } from '../api/transport'
import { Gas, type GasQuote } from '../api/wallet'

type Request = Omit<Parameters<typeof Gas.authorize>[0], 'orderId'>
type Granted = { authorizeId: string; quote: GasQuote; at: number; fee: number }

/** The service ends authorizations shortly after this time. */
const AUTHORIZATION_LIFETIME_MS = 8 * 60_000

/** Unused authorizations, by request. */
const unused = new Map<string, Granted>()
/** IDs of requests without a response. A retry with the same ID is charged once. */
const pendingIds = new Map<string, { id: string; at: number }>()

const feeOf = ({ estGasNative = '0' }: Request) => Number(estGasNative)
/** Allowed increase of the fee if the gas balance pays. */
const FEE_MARGIN = 1.25

// Ignores the fee, which differs between attempts.
const subjectOf = ({ estGasNative: _, ...subject }: Request) =>
  JSON.stringify(Object.entries(subject).sort())

/**
 * Returns the unused authorization of a cancelled attempt, so that nothing is charged or counted
 * twice.
 */
export function reusableAuthorization(request: Request): Granted | undefined {
  const authorization = unused.get(subjectOf(request))
  if (!authorization || Date.now() - authorization.at >= AUTHORIZATION_LIFETIME_MS) return undefined
  const isEnough =
    authorization.quote.mode === 'free' || feeOf(request) <= authorization.fee * FEE_MARGIN
  return isEnough ? authorization : undefined
}

/** Requests gas sponsorship. Returns the ID of the authorization, or undefined if the user has to pay the fee. */
export async function authorizeGas(request: Request): Promise<string | undefined> {
  const earlier = reusableAuthorization(request)
  if (earlier) return earlier.authorizeId
  const subject = subjectOf(request)
  const before = pendingIds.get(subject)
  const order =
    before && Date.now() - before.at < AUTHORIZATION_LIFETIME_MS
      ? before
      : { id: requestId(), at: Date.now() }
  pendingIds.set(subject, order)
  try {
    const answer = await Gas.authorize({ ...request, orderId: order.id })
    pendingIds.delete(subject)
    if (!answer?.ok || !answer.authorizeId) return undefined
    const { authorizeId, ...quote } = answer
    unused.set(subject, { authorizeId, quote, at: Date.now(), fee: feeOf(request) })
    return authorizeId
  } catch {
    return undefined
  }
}

/**
 * Reports which transaction used the authorization. The transaction is already sent, so a failure
 * is ignored.
 */
export function settleGas(authorizeId: string, txHash: string): void {
  for (const [subject, granted] of unused) {
    if (granted.authorizeId === authorizeId) unused.delete(subject)
  }
  Gas.settle(authorizeId, txHash).catch(() => {})
}

/**
 * Pays, and lets the service pay the network fee. If the service refuses, `pay` gets 0 as the
 * agreed fee: the user was promised a free payment, and is asked before it costs anything.
 */
export async function withGasPaid<Sent extends { txHash: string }>(
  request: Request | undefined,
  pay: (fee?: 0) => Promise<Sent>,
): Promise<Sent> {
  const authorizeId = request && (await authorizeGas(request))
  const result = await pay(request && !authorizeId ? 0 : undefined)
  if (authorizeId) settleGas(authorizeId, result.txHash)
  return result
}
