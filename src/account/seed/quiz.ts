export type Question = {
  /** Position of the word in the phrase, starting at 0. */
  pos: number
  correct: string
  choices: string[]
}

export const wordsOf = (phrase: string): string[] => phrase.split(/\s+/).filter(Boolean)

function shuffled<T>(items: readonly T[], random: () => number): T[] {
  const shuffledItems = [...items]
  for (let last = shuffledItems.length - 1; last > 0; last -= 1) {
    const other = Math.floor(random() * (last + 1))
    ;[shuffledItems[last], shuffledItems[other]] = [
      shuffledItems[other] as T,
      shuffledItems[last] as T,
    ]
  }
  return shuffledItems
}

/**
 * Asks for three words, each with two wrong answers from the same phrase. There may be fewer if the phrase
 * contains duplicates.
 */
export function drawQuiz(phrase: string, random = Math.random): Question[] {
  const words = wordsOf(phrase)
  if (words.length < 6) return []
  const distinct = [...new Set(words)]
  return shuffled([...words.entries()], random)
    .slice(0, 3)
    .sort(([a], [b]) => a - b)
    .map(([pos, correct]) => {
      const others = distinct.filter((word) => word !== correct)
      const decoys = shuffled(others, random).slice(0, 2)
      return { pos, correct, choices: shuffled([correct, ...decoys], random) }
    })
}
