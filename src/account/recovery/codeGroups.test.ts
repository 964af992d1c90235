/*
 * Covers splitting a code, drawing two groups and comparing them with typed text.
 */
import { expect, test } from 'vitest'
import { codeGroups, drawPair, groupsMatch } from './codeGroups'

test.each([
  ['ABCD-EFGH-JKLM-NPQR', ['ABCD', 'EFGH', 'JKLM', 'NPQR']],
  [' ABCD EFGH ', ['ABCD', 'EFGH']],
  ['ABCDEFGHJK', ['ABCD', 'EFGH', 'JK']],
])('%j has the groups %j', (code, groups) => {
  expect(codeGroups(code)).toEqual(groups)
})

test('all pairs of different groups can be drawn, in ascending order', () => {
  const drawn = new Set<string>()
  for (let i = 0; i < 4; i += 1) {
    for (let j = 0; j < 3; j += 1) {
      // Each value lies in the middle of its slot, so flooring gives exactly i and j: for i = 2,
      // 0.625 * 4 = 2.5 becomes 2. The twelve draws give each of the six pairs twice.
      const numbers = [(i + 0.5) / 4, (j + 0.5) / 3]
      drawn.add(drawPair(4, () => numbers.shift() ?? 0).join())
    }
  }
  expect([...drawn].sort()).toEqual(['0,1', '0,2', '0,3', '1,2', '1,3', '2,3'])
  expect(drawPair(1)).toEqual([0, 0])
})

test.each([
  [['efgh', ' J K l m '], true],
  [['EFGH', 'JK-LM'], false],
  [['EFGH', ''], false],
  [['JKLM', 'EFGH'], false],
] as const)('typing %j for groups 2 and 3 matches: %s', (typed, matches) => {
  expect(groupsMatch(['ABCD', 'EFGH', 'JKLM'], [1, 2], typed)).toBe(matches)
})
