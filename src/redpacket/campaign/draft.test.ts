import { expect, test } from 'vitest'
import { type Draft, emptyDraft, listEntries, toRequest } from './draft'

const draft: Draft = { ...emptyDraft, total: '12.5', slots: '3' }

test('a list may be separated in any way, and names each entry once', () => {
  expect(listEntries(' @a,,@b\uff0c@a、\n@c ')).toEqual(['@a', '@b', '@c'])
})

test.each<[Partial<Draft>, object | null]>([
  [{}, { totalAmount: 12.5, slots: 3, ttlHours: 24, inviteMin: 1, requireInvite: false }],
  [{ total: '' }, null],
  [{ total: '0' }, null],
  [{ total: '1.2.3' }, null],
  [{ total: '500' }, { totalAmount: 500 }],
  [{ total: '500.01' }, null],
  [{ slots: '0' }, null],
  [{ slots: '201' }, null],
  [{ needsGroups: true, groups: ', \n' }, null],
  [{ needsGroups: true, groups: '@a' }, { tgGroups: ['@a'] }],
  [
    { groups: '@a', accounts: '@b' },
    { tgGroups: [], xTargets: [] },
  ],
  [{ needsFollows: true }, null],
  [{ needsInvites: true, inviteMin: '' }, null],
  [
    { needsInvites: true, inviteMin: '2' },
    { requireInvite: true, inviteMin: 2 },
  ],
  [{ inviteMin: '' }, { inviteMin: 1 }],
])('%j asks for %j', (changes, request) => {
  const asked = toRequest({ ...draft, ...changes }, { maxAmount: 500, maxSlots: 200 })
  if (request) expect(asked).toMatchObject(request)
  else expect(asked).toBeNull()
})
