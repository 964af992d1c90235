import type { DappEntry } from '../builtIn'

export type Section = { category: string; entries: DappEntry[] }

const EVERYTHING = '全部' // not shown

/** The catalogue by category: those of the settings first, then whatever else occurs. */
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

/** Entries that say the words, as the catalogue writes them or as they are shown. */
export function matches(
  catalogue: readonly DappEntry[],
  typed: string,
  t: (text: string) => string,
): DappEntry[] {
  const words = typed.trim().toLowerCase()
  return catalogue.filter(({ name, category, slogan, sloganEn }) =>
    [name, category, slogan, sloganEn, t(category), t(slogan)].some((text) =>
      text.toLowerCase().includes(words),
    ),
  )
}
