import { expect, test } from 'vitest'
import { findTexts, tableProblems, withoutTexts, wordProblems } from './checkTexts'

test('finds the texts that can be shown, and only those', () => {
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

test('English values hold the placeholders of their text and agree with each other', () => {
  const areas = {
    one: { '{n} 人': '{n} people', '{a}和{b}': '{b} and {a}', 好: 'Good' },
    two: { 好: 'Fine', '{n} 次': '{m} times', '{c}': '{c} {c}' },
    three: { '收到 N 个': 'New: N', '第 X / Y 个': 'Code X of Y' }, // "New" would lose its N
  }
  expect(tableProblems(areas)).toHaveLength(4)
})

test.each([
  ['fr', 'Si ce n’était pas toi, appelez-nous', true],
  ['fr', 'Confirme que t’es là', true],
  ['fr', 'Tous les statuts, à la tête du client', false],
  ['de', 'Notiere deine Seed-Phrase', true],
  ['zht', '助記詞', false],
])('in %s, "%s" holds a word that the language does without: %s', (language, text, found) => {
  expect(wordProblems('', language, { 一: text })).toHaveLength(found ? 1 : 0)
})

test('texts that are left over go out of a table, and nothing else', () => {
  const kept = ["  好: 'Good',\n", "  '一:二':\n    'One: two',\n"]
  const left = ["  旧: 'Old',\n", "  'It\\'s 旧':\n    'Old: too',\n"]
  const table = (...entries: string[]) => `export const A = {\n  // Words\n${entries.join('')}}\n`
  const [good = '', one = ''] = kept
  const source = table(good, ...left, one)
  expect(withoutTexts(source, (text) => text.includes('旧'))).toBe(table(...kept))
})
