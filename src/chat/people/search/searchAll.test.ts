/*
 * Checks how `queriesOf` turns one query into three search texts, each with its own limit.
 */
import { expect, test } from 'vitest'
import { queriesOf } from './searchAll'

const invite = 'https://zelvian.example/g/ABCD1234'
const room = 'https://zelvian.example/live/ROOM42'

// ROOM4 is one character too short for a room code, so its text stays whole.
test.each([
  [invite, { users: invite.slice(0, 32), groups: 'ABCD1234', rooms: invite }],
  [room, { users: room.slice(0, 32), groups: room, rooms: 'ROOM42' }],
  ['x/live/ROOM4', { users: 'x/live/ROOM4', groups: 'x/live/ROOM4', rooms: 'x/live/ROOM4' }],
  ['🦊'.repeat(70), { users: '🦊'.repeat(32), groups: '🦊'.repeat(64), rooms: '🦊'.repeat(40) }],
])('%s is searched as %j', (query, queries) => {
  expect(queriesOf(query)).toEqual(queries)
})
