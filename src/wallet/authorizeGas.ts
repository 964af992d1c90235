import { Gas, type GasQuote } from '../api/wallet'

type Request = Parameters<typeof Gas.authorize>[0]
type Granted = { authorizeId: string; quote: GasQuote; at: number }

/** By then the coin that the service handed over may have paid for something else. */
const KEPT_MS = 8 * 60_000

/** Authorisations that no transaction has used yet, by what they are for. */
const unused = new Map<string, Granted>()

// The fee is estimated anew with every try.
const subjectOf = ({ estGasNative: _, ...subject }: Request) =>
  JSON.stringify(Object.entries(subject).sort())

/** What a cancelled try has left for the next one: nothing is charged or counted twice. */
export function unusedGas(request: Request): Granted | undefined {
  const granted = unused.get(subjectOf(request))
  return granted && Date.now() - granted.at < KEPT_MS ? granted : undefined
}

/** The authorisation under which the service pays the network fee. Nothing: then the user pays. */
export async function authorizeGas(request: Request): Promise<string | undefined> {
  const earlier = unusedGas(request)
  if (earlier) return earlier.authorizeId
  try {
    const answer = await Gas.authorize(request)
    if (!answer?.ok || !answer.authorizeId) return undefined
    const { authorizeId, ...quote } = answer
    unused.set(subjectOf(request), { authorizeId, quote, at: Date.now() })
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
