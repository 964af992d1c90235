import { ApiError } from '../../api/ApiError'

/** The message itself is at fault, not the connection. */
export class InvalidMessageError extends Error {}

/**
 * What is written in one conversation goes out in that order, one after the other. When the
 * connection fails, whatever waits behind fails too: arriving first, it would mean something else.
 */
export function sendQueues() {
  const lines = new Map<number, Promise<unknown>>()

  return <T>(convId: number, post: () => Promise<T>): Promise<T> => {
    const posted = (lines.get(convId) ?? Promise.resolve()).then(post)
    const end = posted.catch((error) => {
      if (!isConnectionError(error)) return
      // Who comes later tries anew.
      if (lines.get(convId) === end) lines.delete(convId)
      throw error
    })
    end.catch(() => {}) // everybody hears of the failure through `posted`
    lines.set(convId, end)
    return posted
  }
}

/** The service said nothing about this one message, so the next would fare no better. */
const isConnectionError = (error: unknown) =>
  error instanceof ApiError
    ? error.status === 408 || error.status >= 502
    : !(error instanceof InvalidMessageError)
