import type { GetLive } from './state'

/**
 * Sends a request for the current room, and calls `onResponse` with the result unless the room was left
 * meanwhile. Returns false without a current room, and throws the errors of the service.
 */
export async function requestInRoom<T>(
  get: GetLive,
  request: (code: string) => Promise<T>,
  onResponse?: (response: T) => void,
): Promise<boolean> {
  const code = get().room?.code
  if (!code) return false
  const response = await request(code)
  if (get().room?.code === code) onResponse?.(response)
  return true
}

/** Like `requestInRoom`, but returns false instead of throwing. */
export const inRoom: typeof requestInRoom = (...args) => requestInRoom(...args).catch(() => false)
