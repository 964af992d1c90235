/** The service responded with an error status. A request without a response throws another error. */
export class ApiError extends Error {
  override name = 'ApiError'
  /** A dotted message key such as "rp.err.needJoin". */
  errKey?: string
  /** The user has to join a group first. */
  needJoin?: unknown
  /** The group has to approve new members. */
  needApproval?: unknown
  /** The group requires its members to hold a token. */
  needToken?: unknown

  constructor(
    message: string,
    readonly status: number,
    /** The service's error code, such as 40311. */
    readonly code?: unknown,
  ) {
    super(message)
  }
}

/** Whether the requested item is deleted, or no longer accessible to this user. */
export const isGone = (error: unknown): error is ApiError =>
  error instanceof ApiError && [403, 404].includes(error.status)
