import { z } from 'zod'
import type { Chat, Service } from '../context'
import { acceptDevices } from '../sockets'

export type Sockets = Pick<Chat, 'push'> & {
  /** Those of some users whom a push would reach. */
  reached(userIds: number[]): number[]
}

/** The sockets of everybody who is connected: they only listen. */
export function sockets(service: Service): Sockets {
  const connected = acceptDevices(service, '/api/im/ws', z.never(), () => undefined)
  return {
    reached(userIds) {
      const listening = new Set([...connected].map(({ userId }) => userId))
      return userIds.filter((userId) => listening.has(userId))
    },
    push(userIds, frame) {
      const wanted = new Set(userIds)
      const text = JSON.stringify(frame)
      for (const device of connected) if (wanted.has(device.userId)) device.send(text)
    },
  }
}
