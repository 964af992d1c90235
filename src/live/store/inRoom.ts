import type { GetLive } from './state'

/**
 * Asks the service something about the held room. Answers false when no room is held or the service
 * refused: then nothing changes. An answer that comes after the room was left is not used.
 */
export async function inRoom<T>(
  get: GetLive,
  ask: (code: string) => Promise<T>,
  use?: (answer: T) => void,
): Promise<boolean> {
  const code = get().room?.code
  if (!code) return false
  try {
    const answer = await ask(code)
    if (get().room?.code === code) use?.(answer)
    return true
  } catch {
    return false
  }
}
