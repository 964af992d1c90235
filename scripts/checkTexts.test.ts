import { expect, test } from 'vitest'
import { findTexts, tableProblems } from './checkTexts'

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
      ['六', false],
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
