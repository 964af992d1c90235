/*
 * These tests pin down how typed form text becomes a request. The tables lay a few changed fields
 * over one valid draft: the first checks the request that results, the second the problem texts,
 * and that no request is made.
 */
import { expect, test } from 'vitest'
import { type Draft, emptyDraft, findProblems, listEntries, toRequest } from './draft'

/**
 * 12.5 over 3 slots is about 4.17 each, far above the 0.01 minimum, so this draft is valid and a
 * failure comes from a row's own changes.
 */
const draft: Draft = { ...emptyDraft, total: '12.5', slots: '3' }

test('lists can have any separator, and duplicates are removed', () => {
  expect(listEntries(' @a,,@b\uff0c@a、\n@c ')).toEqual(['@a', '@b', '@c'])
})

const limits = { maxAmount: 500, maxSlots: 200 }

test.each<[Partial<Draft>, object]>([
  [{}, { totalAmount: 12.5, slots: 3, ttlHours: 24, inviteMin: 1, requireInvite: false }],
  [{ total: '500' }, { totalAmount: 500 }],
  [{ needsGroups: true, groups: '@a' }, { tgGroups: ['@a'] }],
  [
    { groups: '@a', accounts: '@b' },
    { tgGroups: [], xTargets: [] },
  ],
  [
    { needsInvites: true, inviteMin: '2' },
    { requireInvite: true, inviteMin: 2 },
  ],
  [{ inviteMin: '' }, { inviteMin: 1 }],
])('%j asks for %j', (changes, request) => {
  // Compares only the keys that the row names.
  expect(toRequest({ ...draft, ...changes }, limits)).toMatchObject(request)
})

test.each<[Partial<Draft>, string[]]>([
  // Empty fields need no explanation.
  [{ total: '' }, []],
  [{ slots: '' }, []],
  [{ total: '0' }, ['每个红包至少 {a}']],
  [{ total: '1.2.3' }, ['金额格式不正确']],
  [{ total: '0.02' }, ['每个红包至少 {a}']],
  [{ total: '500.01', slots: '' }, ['单个红包最多 {a}']],
  [{ slots: '0' }, ['红包个数不正确']],
  [{ slots: '201' }, ['最多 {n} 个']],
  [{ needsGroups: true, groups: ', \n' }, ['请先填写 Telegram 群']],
  [{ needsFollows: true }, ['请先填写 X 账号']],
  [{ needsInvites: true, inviteMin: '' }, ['请填写至少 1 人']],
])('%j cannot be sent because of %j', (changes, texts) => {
  const entered = { ...draft, ...changes }
  const problems = Object.values(findProblems(entered, limits))
  // Drops the nulls, so an unexpected problem in another field fails the row too.
  expect(problems.flatMap((problem) => problem?.text ?? [])).toEqual(texts)
  expect(toRequest(entered, limits)).toBeNull()
})
