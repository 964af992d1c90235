/** The service answered, but not with a success. A failure without an answer is a plain error. */
export class ApiError extends Error {
  override name = 'ApiError'
  /** A dotted message key such as "rp.err.needJoin". */
  errKey?: string
  /** The refused action needs the user to join a group first. */
  needJoin?: unknown
  /** That group admits members only after an approval. */
  needApproval?: unknown
  /** That group is for those who hold enough of a token. */
  needToken?: unknown

  constructor(
    message: string,
    readonly status: number,
    /** The service's own number for the refusal, such as 40311. */
    readonly code?: unknown,
  ) {
    super(message)
  }
}

/** What was asked for is deleted, or no longer for this user. */
export const isGone = (error: unknown): error is ApiError =>
  error instanceof ApiError && [403, 404].includes(error.status)
