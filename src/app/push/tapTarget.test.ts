/*
 * Checks which screen tapTarget chooses for a notification's data, and that incomplete data opens
 * none.
 */
import { expect, test } from 'vitest'
import { tapTarget } from './tapTarget'

// The second row has a follow without a handle, which falls through to the transaction. Ids arrive
// as strings and must come out as numbers.
test.each([
  [{ kind: 'social_follow', handle: 'ann' }, 'Profile', { handle: 'ann' }],
  [{ kind: 'social_follow', chain: 'ETH', txHash: '0x1' }, 'TxDetail', { tx: { hash: '0x1' } }],
  [{ kind: 'social_like', postId: '12' }, 'PostDetail', { id: 12 }],
  [{ kind: 'im_message', convId: '7' }, 'ChatRoom', { convId: 7 }],
  [{ kind: 'live', code: 'ABC123' }, 'LiveRoom', { code: 'ABC123' }],
  [{ chain: 'ETH', hash: '0x2' }, 'TxDetail', { tx: { direction: 'in', status: 'confirmed' } }],
  [{ chain: 'ETH', hash: '0x2', direction: 'out' }, 'TxDetail', { tx: { direction: 'out' } }],
])('a tap on %j opens %s', (payload, route, params) => {
  // A partial match, so each row lists only the parameters it is about.
  expect(tapTarget(payload)).toMatchObject({ route, params })
})

test.each([{}, { kind: 'im_message' }, { kind: 'news', chain: 'ETH' }])(
  'a tap on %j opens nothing',
  (payload) => {
    expect(tapTarget(payload)).toBeNull()
  },
)
