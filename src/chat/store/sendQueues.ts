import { ApiError } from '../../api/ApiError'

/** The message is invalid, so a retry can't succeed. */
export class InvalidMessageError extends Error {}

/**
 * The outbox: sends the messages of each conversation one after the other. If the connection fails, the messages
 * in the queue fail too: in another order they could mean something else.
 */
export function sendQueues() {
  const queues = new Map<number, Promise<unknown>>()

  return <T>(convId: number, post: () => Promise<T>): Promise<T> => {
    const posted = (queues.get(convId) ?? Promise.resolve()).then(post)
    const end = posted.catch((error) => {
      if (!isConnectionError(error)) return
      // The next message starts a new queue.
      if (queues.get(convId) === end) queues.delete(convId)
      throw error
    })
    end.catch(() => {}) // callers get the error from `posted`
    queues.set(convId, end)
    return posted
  }
}

/** True if the next message would fail, too. */
const isConnectionError = (error: unknown) =>
  error instanceof ApiError
    ? error.status === 408 || error.status >= 502
    : !(error instanceof InvalidMessageError)
