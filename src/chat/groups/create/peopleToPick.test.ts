/*
 * Checks the order of precedence: person 1 is a chat partner and a friend, person 2 a friend and
 * followed, and the group chat without a peer adds nobody.
 */
import { expect, test } from 'vitest'
import { mapConv } from '../../store/records'
import { peopleToPick } from './peopleToPick'

const person = (userId: number) => ({ userId, handle: `user${userId}` })

test('every person is listed once, in the first matching section', () => {
  const chats = [
    mapConv({ convId: 1, type: 'single', peer: person(1) }),
    mapConv({ convId: 2, type: 'group' }),
  ]
  const { recent, contacts } = peopleToPick(chats, [person(1), person(2)], [person(2), person(3)])
  expect(recent).toEqual([person(1)])
  expect(contacts).toEqual([person(2), person(3)])
})
