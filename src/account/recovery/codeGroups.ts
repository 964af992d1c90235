/** Splits a code at its hyphens or spaces, or else into groups of four. */
export function codeGroups(code: string): string[] {
  const pieces = code.split(/[\s-]+/).filter(Boolean)
  if (pieces.length > 1) return pieces
  return code.replace(/[\s-]/g, '').match(/.{1,4}/g) ?? []
}

const normalize = (text: string) => text.replace(/\s/g, '').toUpperCase()

export type Pair = readonly [number, number]

/** Draws two different groups, in ascending order. */
export function drawPair(groupCount: number, random = Math.random): Pair {
  if (groupCount < 2) return [0, 0]
  const first = Math.floor(random() * groupCount)
  const other = Math.floor(random() * (groupCount - 1))
  const second = other >= first ? other + 1 : other
  return first < second ? [first, second] : [second, first]
}

export function groupsMatch(groups: string[], pair: Pair, typed: readonly [string, string]) {
  return pair.every((group, index) => {
    const answer = normalize(typed[index] ?? '')
    return answer !== '' && answer === normalize(groups[group] ?? '')
  })
}
