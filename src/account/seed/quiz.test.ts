/*
 * Checks drawQuiz over many random draws, since a single one could pass by luck. The questions
 * must be in order, have the right answer among their choices and reach the whole phrase.
 */
import { expect, test } from 'vitest'
import { drawQuiz, wordsOf } from './quiz'

const DISTINCT = 'legal winner thank year wave sausage worth useful mad bone lunar coil'

test.each([
  ['distinct words', DISTINCT, 3],
  ['line breaks between the words', DISTINCT.replaceAll(' ', ' \n '), 3],
  ['two distinct words', `${'abandon '.repeat(11)}about`, 2],
])('the quiz for a phrase with %s asks for three positions', (_, phrase, choiceCount) => {
  const words = wordsOf(phrase)
  const positions = new Set<number>()
  for (let draw = 0; draw < 200; draw += 1) {
    const quiz = drawQuiz(phrase)
    const places = quiz.map(({ pos }) => pos)
    expect(places).toEqual([...new Set(places)].sort((a, b) => a - b))
    expect(places).toHaveLength(3)
    for (const { pos, correct, choices } of quiz) {
      positions.add(pos)
      expect(correct).toBe(words[pos])
      expect(choices).toContain(correct)
      // A set drops duplicates, so this counts distinct choices. With only abandon and about in
      // the phrase, one wrong answer is left, hence two.
      expect(new Set(choices).size).toBe(choiceCount)
    }
  }
  // One draw misses a given position with a chance of 3/4, so 200 draws practically can't miss it
  // by accident.
  expect(positions.size).toBe(12)
})

test('a phrase that is too short has no quiz', () => {
  expect(drawQuiz('legal winner thank year wave')).toEqual([])
})
