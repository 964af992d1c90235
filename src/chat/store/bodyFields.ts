import { type ChatMessage, type MessageBody, readBody } from './records'

const NUMBERS = new Set(['w', 'h', 'dur', 'size', 'userId', 'convId', 'memberCount', 'packetId'])

/**
 * Returns the body of a message for display. The sender controls its content, so fields with the
 * wrong type are left out.
 */
export function bodyFields<T extends keyof MessageBody>(
  message: Pick<ChatMessage, 'body'>,
): Partial<MessageBody[T]> {
  const fields: Record<string, string | number> = {}
  for (const [name, value] of Object.entries(readBody(message) ?? {})) {
    if (typeof value !== 'string' && typeof value !== 'number') continue
    if (!NUMBERS.has(name)) fields[name] = String(value)
    else if (value !== '' && Number.isFinite(Number(value))) fields[name] = Number(value)
  }
  return fields as Partial<MessageBody[T]>
}
