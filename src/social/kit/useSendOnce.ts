import { useRef } from 'react'
import { newClientId } from '../../chat/store/newClientId'

/**
 * Names what is sent, and keeps that name until it has arrived: after a lost answer the service
 * knows the same content again.
 */
export function useSendOnce() {
  const waiting = useRef<{ content: string; id: string } | null>(null)
  return async (content: string, send: (clientId: string) => Promise<unknown>) => {
    const again = waiting.current?.content === content ? waiting.current : null
    const { id } = again ?? { id: newClientId(0) }
    waiting.current = { content, id }
    await send(id)
    waiting.current = null
  }
}
