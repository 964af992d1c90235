import { z } from 'zod'
import type { Chat, Service } from '../context'
import { acceptDevices } from '../sockets'

export type Sockets = Pick<Chat, 'push'> & {
  /** Returns those of the users who are connected. */
  connectedUsers(userIds: number[]): number[]
}

/** The sockets that send chat events to connected devices. */
export function sockets(service: Service): Sockets {
  const connected = acceptDevices(service, '/api/im/ws', z.never(), () => undefined)
  return {
    connectedUsers(userIds) {
      const connectedIds = new Set([...connected].map(({ userId }) => userId))
      return userIds.filter((userId) => connectedIds.has(userId))
    },
    push(userIds, frame) {
      const recipients = new Set(userIds)
      const text = JSON.stringify(frame)
      for (const device of connected) if (recipients.has(device.userId)) device.send(text)
    },
  }
}
