import type { GetLive } from './state'

/**
 * Asks the service something about the held room; its refusal reaches the caller. Answers false when
 * no room is held. An answer that comes after the room was left is not used.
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

/** The same for what nobody waits for: false when it failed, and then nothing changes. */
export const inRoom: typeof askInRoom = (...question) => askInRoom(...question).catch(() => false)
