import { sessionGuard } from '../../api/sessionGuard'
import type { GetChat, SetChat } from './chatState'

/** The store as the actions of one session use it. Changes have no effect after the session has ended. */
export type SessionScope = {
  get: GetChat
  set: SetChat
  isOver(): boolean
  /** Resolves to null if the request failed or the session has ended. */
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
        const response = await request()
        return isSameSession() ? response : null
      } catch {
        return null
      }
    },
  }
}
