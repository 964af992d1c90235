import type { DappEntry } from '../builtIn'

export type Section = { category: string; entries: DappEntry[] }

const EVERYTHING = '全部' // not shown

/** Groups the catalogue by category: the configured ones first, then all others. */
export function sections(catalogue: readonly DappEntry[], categories: readonly string[]) {
  const all = new Set([...categories, ...catalogue.map(({ category }) => category)])
  return [...all]
    .filter((category) => category && category !== EVERYTHING)
    .map((category): Section => {
      const entries = catalogue.filter((entry) => entry.category === category)
      return { category, entries }
    })
    .filter(({ entries }) => entries.length > 0)
}

/** Returns the entries that contain the search term, also in the translated texts. */
export function matches(
  catalogue: readonly DappEntry[],
  typed: string,
  t: (text: string) => string,
): DappEntry[] {
  const term = typed.trim().toLowerCase()
  return catalogue.filter(({ name, category, slogan, sloganEn }) =>
    [name, category, slogan, sloganEn, t(category), t(slogan)].some((text) =>
      text.toLowerCase().includes(term),
    ),
  )
}
