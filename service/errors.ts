import type { MissingToken } from '../src/api/im'

/** A refusal whose message the app shows; `message` is the Chinese source text. */
export class ServiceError extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code?: string | number,
    /** A dotted message key such as "rp.err.needJoin", which the app can decide by. */
    readonly errKey?: string,
    /** Further fields of the answer, such as the group to join first, or the field that is wrong. */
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
