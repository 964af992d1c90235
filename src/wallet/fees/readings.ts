/** A reading that may fail: then the estimate keeps what it has. */
export async function tryRead<T>(reading: Promise<T>): Promise<T | undefined> {
  try {
    return await reading
  } catch {
    return undefined
  }
}

export const READ_TIMEOUT_MS = 6000

export type FeeEstimate = {
  /** Whole units of the fee coin. */
  amount: number
  symbol: string
  /** What sending everything costs, where that takes more than a usual transfer. */
  wholeBalance?: number
  /** Explains the estimate, as a Chinese source text. */
  note?: string
  /** Tron tokens: energy that the transfer uses; `amount` pays for what the sender lacks of it. */
  energy?: number
}

export type FeeSubject = {
  from?: string
  /** Missing while the recipient is being typed. */
  to?: string
  /** Missing for the native coin. */
  contract?: string
}
