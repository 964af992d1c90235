import { useCallback, useEffect, useRef, useState } from 'react'
import { fetchNfts, type NftItem } from '../balances/fetchBalances'

/** The wallet's NFTs, fetched when they are first wanted. Null until then. */
export function useNfts(walletId: number | undefined, wanted: boolean) {
  const [nfts, setNfts] = useState<NftItem[] | null>(null)
  const [loading, setLoading] = useState(false)
  const current = useRef(walletId)
  current.current = walletId

  const load = useCallback(async () => {
    if (walletId === undefined) return
    setLoading(true)
    const list = await fetchNfts(walletId).catch(() => []) // shown as none; pulling asks again
    if (current.current !== walletId) return
    setNfts(list)
    setLoading(false)
  }, [walletId])

  // Another wallet has other NFTs.
  const [owner, setOwner] = useState(walletId)
  if (owner !== walletId) {
    setOwner(walletId)
    setNfts(null)
    setLoading(false)
  }

  const missing = wanted && nfts === null
  useEffect(() => {
    if (missing) void load()
  }, [missing, load])

  return { nfts, loading, load }
}
