import { useRef, useState } from 'react'
import { Discover, type TokenSearchHit } from '../../api/wallet'

/** Shorter words would find everything. */
const MIN_LETTERS = 2

/** Token search at the service. What was found stays until the next answer; late ones are dropped. */
export function useTokenSearch() {
  const [hits, setHits] = useState<TokenSearchHit[]>([])
  const [status, setStatus] = useState<'idle' | 'loading' | 'searched'>('idle')
  const latest = useRef(0)

  function end(next: 'idle' | 'searched') {
    latest.current += 1
    setHits([])
    setStatus(next)
  }

  async function search(words: string) {
    if (words.length < MIN_LETTERS) return end('searched')
    latest.current += 1
    const own = latest.current
    setStatus('loading')
    const found = await Discover.search(words).then(
      ({ list }) => (list ?? []).filter(({ network, tokenAddress }) => network && tokenAddress),
      () => [], // shown as nothing found
    )
    if (own !== latest.current) return
    setHits(found)
    setStatus('searched')
  }

  return { hits, status, search, clear: () => end('idle') }
}
