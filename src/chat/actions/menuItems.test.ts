/*
 * Checks which menu items a message offers, and in which order, by its type, age, sender and the
 * reader's role. Time is a fixed value passed in, so the age limits are exact.
 */
import { expect, test } from 'vitest'
import type { ChatMessage } from '../store/records'
import { menuItems } from './menuItems'

const NOW = Date.parse('2026-03-01T12:00:00Z')
const ME = 7

/**
 * `age` is in seconds: 120 gives a creation time of 11:58:00. The fields are spread last, so an
 * explicit `id: undefined` replaces the default 1 and stands for an unsent message.
 */
const message = (fields: Partial<ChatMessage> & { age?: number }): ChatMessage => ({
  id: 1,
  convId: 3,
  seq: 1,
  senderId: ME,
  type: 'text',
  body: 'hello',
  clientMsgId: 'a',
  createdAt: new Date(NOW - (fields.age ?? 0) * 1000).toISOString(),
  replyTo: null,
  moderated: false,
  ...fields,
})

const picture = { type: 'image', body: '{"url":"https://host/a.jpg"}' } as const

// Recall ends at exactly 120 seconds. The fast clock case is 180 seconds old by `createdAt`, yet
// `acceptedAt` keeps it recallable.
test.each([
  ['own, 119 s old', message({ age: 119 }), 'member', 'copy quote forward select recall'],
  ['own, 120 s old', message({ age: 120 }), 'member', 'copy quote forward select'],
  ['own, on its way', message({ id: undefined }), 'member', 'copy quote forward select remove'],
  [
    'own, sent a moment ago by a fast clock',
    message({ age: 180, acceptedAt: NOW }),
    'member',
    'copy quote forward select recall',
  ],
  ['a picture', message({ ...picture, age: 999 }), 'member', 'save quote forward select'],
  [
    'a picture on its way',
    message({ ...picture, id: undefined }),
    'member',
    'save quote select remove',
  ],
  ['a red packet', message({ type: 'redpacket', age: 999 }), 'member', 'quote select'],
  ["another's", message({ senderId: 8 }), 'member', 'copy quote forward select report'],
  ["another's", message({ senderId: 8 }), 'admin', 'copy quote forward select remove report'],
] as const)('%s, as %3$s', (_, pressed, myRole, items) => {
  expect(menuItems(pressed, { group: true, myId: ME, myRole }, NOW).join(' ')).toBe(items)
})

// Even the owner role gives no right to remove here, because the room is not a group.
test('messages of a direct chat cannot be removed by others', () => {
  const room = { group: false, myId: ME, myRole: 'owner' } as const
  expect(menuItems(message({ senderId: 8 }), room, NOW)).not.toContain('remove')
})
