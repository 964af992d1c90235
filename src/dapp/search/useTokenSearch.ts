import { Discover } from '../../api/wallet'
import { useDebounced } from '../../ui/useDebounced'
import { answerOf, useLoad } from '../../ui/useLoad'

const DEBOUNCE_MS = 350
/** Shorter search terms would match too many tokens. */
const MIN_LETTERS = 2

/** Searches tokens while the user types. The result always belongs to the current text. */
export function useTokenSearch(typed: string) {
  const term = typed.trim()
  const query = useDebounced(term, DEBOUNCE_MS)
  const isReady = query === term && query.length >= MIN_LETTERS
  const { load, retry } = useLoad(isReady ? query : null, () => Discover.search(query))
  const found = answerOf(load)?.list ?? []
  return {
    hits: found.filter(({ network, tokenAddress }) => network && tokenAddress),
    /** Whether the text is long enough for a search. */
    hasTerm: term.length >= MIN_LETTERS,
    load,
    retry,
  }
}
