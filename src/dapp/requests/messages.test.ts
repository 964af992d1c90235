import { expect, test } from 'vitest'
import { msgPreview } from './messages'

const hex = (text: string) => `0x${Buffer.from(text).toString('hex')}`

test.each([
  [hex('Hello'), 'Hello'],
  [hex('你好\n2'), '你好\n2'],
  ['48656c6c6f', 'Hello'],
  ['0xff', '0xff'], // no text
  [hex('a\u0000b'), hex('a\u0000b')], // with a sign that nobody sees
  ['Just text', 'Just text'],
])('%j reads as %j', (message, preview) => {
  expect(msgPreview(message)).toBe(preview)
})
