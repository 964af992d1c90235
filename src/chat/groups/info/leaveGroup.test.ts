/*
 * Checks which screens stay on the stack once group 7 is left. Each case lists the routes from
 * bottom to top, then the names expected to remain.
 */
import { expect, test, vi } from 'vitest'
import { routesWithout } from './leaveGroup'

vi.mock('../../../account/session', () => ({ useSession: { subscribe() {} } }))

const room = { name: 'ChatRoom', params: { convId: 7 } }
const info = { name: 'GroupInfo', params: { convId: 7 } }
/**
 * Has a convId too, so the filter must compare its value.
 */
const other = { name: 'ChatRoom', params: { convId: 8 } }

test.each([
  ['from the tab', [{ name: 'Tabs' }, room, info], ['Tabs', 'ConversationList']],
  [
    'from the list',
    [{ name: 'Tabs' }, { name: 'ConversationList' }, room, info],
    ['Tabs', 'ConversationList'],
  ],
  [
    'from another chat',
    [{ name: 'Tabs' }, other, room, info],
    ['Tabs', 'ChatRoom', 'ConversationList'],
  ],
])('after leaving a group opened %s, Back does not return to it', (_, routes, left) => {
  expect(routesWithout(routes, 7).map(({ name }) => name)).toEqual(left)
})
