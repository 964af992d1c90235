import { unpack } from '../../workers/threshold/packet'
import { ServiceError } from '../errors'
import { text } from '../fields'

/** A serialized message of the key protocols. Key shares are the longest ones. */
export const packet = text(4_000_000)
/** A public key, a signature or a small encrypted text. */
export const sealed = text(3_000)

/**
 * Handles a message of the key protocols. The libraries validate it, so their errors mean that the device
 * sent an invalid one.
 */
export function take<Message, Answer>(
  packet: string,
  handler: (message: Message) => Answer,
): Answer {
  try {
    return handler(unpack<Message>(packet))
  } catch (error) {
    if (error instanceof ServiceError) throw error
    console.error('Rejected an invalid key message:', error)
    throw new ServiceError(400, '请求参数有误', 'BAD_PACKET')
  }
}
