/** The service accepts a proof for 30 minutes. */
const PROOF_LIFE_MS = 25 * 60_000

let last: { email: string; tempToken: string; at: number } | undefined

/** Remembers a verified address, so that the next step doesn't need another code. Kept in memory only. */
export function rememberProof(email: string, tempToken: string) {
  last = { email, tempToken, at: Date.now() }
}

export const recentProof = (email: string | undefined) =>
  last?.email === email && last && Date.now() - last.at < PROOF_LIFE_MS ? last.tempToken : undefined
