import { useRef, useState } from 'react'
import { Discover, type TokenSearchHit } from '../../api/wallet'

/** Shorter search terms would match too many tokens. */
const MIN_LETTERS = 2

/** Searches tokens with the service. Keeps the results until the next response, and ignores late ones. */
export function useTokenSearch() {
  const [hits, setHits] = useState<TokenSearchHit[]>([])
  const [status, setStatus] = useState<'idle' | 'loading' | 'searched'>('idle')
  const latest = useRef(0)

  function finish(next: 'idle' | 'searched') {
    latest.current += 1
    setHits([])
    setStatus(next)
  }

  async function search(term: string) {
    if (term.length < MIN_LETTERS) return finish('searched')
    latest.current += 1
    const current = latest.current
    setStatus('loading')
    const found = await Discover.search(term).then(
      ({ list }) => (list ?? []).filter(({ network, tokenAddress }) => network && tokenAddress),
      () => [], // display "nothing found"
    )
    if (current !== latest.current) return
    setHits(found)
    setStatus('searched')
  }

  return { hits, status, search, clear: () => finish('idle') }
}
