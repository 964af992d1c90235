import { useEffect, useState } from 'react'
import { useSession } from '../../account/session'
import { useLoad } from '../../ui/useLoad'
import { fetchNfts, type NftItem } from '../balances/fetchBalances'

export const nftKey = ({ chain, contract, tokenId }: NftItem) => `${chain}:${contract}:${tokenId}`

/** The wallet's NFTs, from when they are first wanted, and kept fresh while they are. */
export function useNfts(walletId: number | undefined, wanted: boolean) {
  const [asked, setAsked] = useState<number>()
  if (wanted && asked !== walletId) setAsked(walletId)
  const nfts = useLoad(walletId && asked === walletId ? `${walletId}` : null, () =>
    fetchNfts(walletId),
  )

  // Whoever sends an NFT pays for it: the balances change when one has gone.
  const balances = useSession((session) => (wanted ? session.balances : null))
  useEffect(() => {
    if (walletId && balances && nfts.load.status !== 'loading') void nfts.retry()
  }, [balances])
  return nfts
}
