import { unpack } from '../../workers/threshold/packet'
import { ServiceError } from '../errors'
import { text } from '../fields'

/** A packed message of the key protocols; a key share is the longest. */
export const packet = text(4_000_000)
/** A public key, a signature, or something small that is sealed. */
export const sealed = text(3_000)

/**
 * Runs what a handler does with such a message. It is read deep inside the protocols, so whatever
 * makes no sense there came from the device.
 */
export function take<Message, Answer>(packet: string, work: (message: Message) => Answer): Answer {
  try {
    return work(unpack<Message>(packet))
  } catch (error) {
    if (error instanceof ServiceError) throw error
    console.error('A message about keys made no sense:', error)
    throw new ServiceError(400, '请求参数有误', 'BAD_PACKET')
  }
}
