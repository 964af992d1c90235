import { sessionGuard } from '../../api/sessionGuard'
import type { GetChat, SetChat } from './chatState'

/** What the actions of one session work with. Nothing of it has any effect once the next has begun. */
export type SessionScope = {
  get: GetChat
  set: SetChat
  isOver(): boolean
  /** The service's answer; null when there is none, or nobody any more whom it concerns. */
  ask<T>(request: () => Promise<T>): Promise<T | null>
}

export function sessionScope(set: SetChat, get: GetChat): SessionScope {
  const isSameSession = sessionGuard()
  return {
    get,
    set(change) {
      if (isSameSession()) set(change)
    },
    isOver: () => !isSameSession(),
    async ask(request) {
      if (!isSameSession()) return null
      try {
        const answer = await request()
        return isSameSession() ? answer : null
      } catch {
        return null
      }
    },
  }
}
