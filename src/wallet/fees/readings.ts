/** The result of a request, or undefined if it failed. The estimate then keeps its default. */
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
  /** The fee of sending the whole balance, if it is higher. */
  wholeBalance?: number
  /** Explains the estimate, as a Chinese source text. */
  note?: string
  /** Energy that a Tron token transfer uses. `amount` pays for the part that the sender lacks. */
  energy?: number
}

export type FeeSubject = {
  from?: string
  /** Missing while the recipient is being typed. */
  to?: string
  /** Missing for the native coin. */
  contract?: string
}
