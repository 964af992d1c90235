import { useCallback, useRef, useState } from 'react'
import type { SwapToken } from '../../api/wallet'
import { fetchSwapTokens } from './tokens'

/** The aggregator's tokens by chain, each list fetched once. */
export function useTokenLists() {
  const [lists, setLists] = useState<Readonly<Record<string, readonly SwapToken[]>>>({})
  const asked = useRef(new Set<string>())

  const load = useCallback(async (chain: string) => {
    if (asked.current.has(chain)) return
    asked.current.add(chain)
    try {
      const tokens = await fetchSwapTokens(chain)
      setLists((known) => ({ ...known, [chain]: tokens }))
    } catch {
      asked.current.delete(chain) // the next call asks again
    }
  }, [])

  return { lists, load }
}
