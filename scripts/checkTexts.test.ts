/*
 * Runs the checker's exported functions on small inline sources and tables. Importing the script
 * doesn't start its full check, which runs only when the script is the process entry point.
 */
import { expect, test } from 'vitest'
import { findTexts, removeTexts, tableProblems, wordProblems } from './checkTexts'

test('finds only texts that users can see', () => {
  const source = `
    const a = t('一') // 注释
    const b = /二/.test(x) || x === '三' // not shown
    // texts off
    const c = ['四']
    // texts on: from here
    const d = { 五: \`六\`, '七': 1 } as { e: '八' }
    const f = \`九\${t('十')}\`
    const g = <Text title="百">千</Text>
  `
  // The template literal counts twice: its fixed parts join to "九…", which is a problem, then its
  // expression is visited and gives "十".
  expect(findTexts(source, true).map(({ text, problem }) => [text, problem !== undefined])).toEqual(
    [
      ['一', false],
      ['五', false],
      ['六', false],
      ['七', false],
      ['九…', true],
      ['十', false],
      ['百', false],
      ['千', true],
    ],
  )
})

test('finds incorrect placeholders and contradicting translations', () => {
  const areas = {
    one: { '{n} 人': '{n} people', '{a}和{b}': '{b} and {a}', 好: 'Good' },
    two: { 好: 'Fine', '{n} 次': '{m} times', '{c}': '{c} {c}' },
    three: { '收到 N 个': 'New: N', '第 X / Y 个': 'Code X of Y' }, // "New" would lose its N
  }
  // One each for 好, {m}, the doubled {c} and "New: N", where the first N is at 0 but the
  // free-standing one at 5.
  expect(tableProblems(areas)).toHaveLength(4)
})

test.each([
  ['fr', 'Si ce n’était pas toi, appelez-nous', true],
  ['fr', 'Confirme que t’es là', true],
  ['fr', 'Tous les statuts, à la tête du client', false],
  ['de', 'Notiere deine Seed-Phrase', true],
  ['zht', '助記詞', false],
])('in %s, "%s" contains a word to avoid: %s', (language, text, found) => {
  // At most one problem per text, as only the first match is reported; zht has no pattern.
  expect(wordProblems('', language, { 一: text })).toHaveLength(found ? 1 : 0)
})

test('removes only unused texts from a table', () => {
  const used = ["  好: 'Good',\n", "  '一:二':\n    'One: two',\n"]
  // The key's escaped quote must be unescaped before the lookup, and its indented second line must
  // go too.
  const unused = ["  旧: 'Old',\n", "  'It\\'s 旧':\n    'Old: too',\n"]
  const table = (...entries: string[]) => `export const A = {\n  // Words\n${entries.join('')}}\n`
  const [good = '', one = ''] = used
  const source = table(good, ...unused, one)
  expect(removeTexts(source, (text) => text.includes('旧'))).toBe(table(...used))
})
