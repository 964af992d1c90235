import type { GetLive } from './state'

/**
 * Sends a request for the held room, and calls `use` with the response unless the room was left
 * meanwhile. Returns false if no room is held, and throws the errors of the service.
 */
export async function askInRoom<T>(
  get: GetLive,
  ask: (code: string) => Promise<T>,
  use?: (answer: T) => void,
): Promise<boolean> {
  const code = get().room?.code
  if (!code) return false
  const answer = await ask(code)
  if (get().room?.code === code) use?.(answer)
  return true
}

/** Like `askInRoom`, but returns false instead of throwing. */
export const inRoom: typeof askInRoom = (...question) => askInRoom(...question).catch(() => false)
