import type { MissingToken } from '../src/api/im'

/** An error whose message the app shows. `message` is the Chinese source text. */
export class ServiceError extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code?: string | number,
    /** A message key such as "rp.err.needJoin", which lets the app distinguish errors. */
    readonly errKey?: string,
    /** More fields of the response, such as the group to join first, or the invalid field. */
    readonly details?: {
      needJoin?: unknown
      needApproval?: unknown
      needToken?: MissingToken
      field?: string
    },
  ) {
    super(message)
  }
}

export const tooManyRequests = () => new ServiceError(429, '操作太频繁,请稍后再试', 'TOO_FAST')
