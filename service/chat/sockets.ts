import { z } from 'zod'
import type { Chat, Service } from '../context'
import { devices } from '../sockets'

/** The sockets of everybody who is connected: they only listen. */
export function sockets(service: Service): Pick<Chat, 'push'> {
  const connected = devices(service, '/api/im/ws', z.never(), () => undefined)
  return {
    push(userIds, frame) {
      const wanted = new Set(userIds)
      const text = JSON.stringify(frame)
      for (const device of connected) if (wanted.has(device.userId)) device.tell(text)
    },
  }
}
