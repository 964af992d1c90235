/** The service takes a proof for half an hour. */
const GOOD_MS = 25 * 60_000

let last: { email: string; tempToken: string; at: number } | undefined

/** Whoever has just proved the address need not do it again for the next step. Never stored. */
export function rememberProof(email: string, tempToken: string) {
  last = { email, tempToken, at: Date.now() }
}

export const recentProof = (email: string | undefined) =>
  last?.email === email && last && Date.now() - last.at < GOOD_MS ? last.tempToken : undefined
