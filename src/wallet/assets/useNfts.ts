import { useCallback, useEffect, useRef, useState } from 'react'
import { useSession } from '../../account/session'
import { fetchNfts, type NftItem } from '../balances/fetchBalances'

export const nftKey = ({ chain, contract, tokenId }: NftItem) => `${chain}:${contract}:${tokenId}`

/** The wallet's NFTs, kept fresh while they are wanted. Null until they have been fetched. */
export function useNfts(walletId: number | undefined, wanted: boolean) {
  const [nfts, setNfts] = useState<NftItem[] | null>(null)
  const [failed, setFailed] = useState(false)
  const current = useRef(walletId)
  current.current = walletId

  const load = useCallback(async () => {
    if (walletId === undefined) return
    setFailed(false)
    const list = await fetchNfts(walletId).catch(() => null)
    if (current.current !== walletId) return
    setNfts((known) => list ?? known)
    setFailed(!list)
  }, [walletId])

  // Another wallet has other NFTs.
  const [owner, setOwner] = useState(walletId)
  if (owner !== walletId) {
    setOwner(walletId)
    setNfts(null)
    setFailed(false)
  }

  // Whoever sends an NFT pays for it: the balances change when one has gone.
  const balances = useSession((session) => (wanted ? session.balances : null))
  useEffect(() => {
    if (wanted) void load()
  }, [wanted, load, balances])

  return { nfts, failed, load }
}
