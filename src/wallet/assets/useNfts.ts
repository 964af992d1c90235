import { useEffect, useState } from 'react'
import { useSession } from '../../account/session'
import { useLoad } from '../../ui/useLoad'
import { fetchNfts, type NftItem } from '../balances/fetchBalances'

export const nftKey = ({ chain, contract, tokenId }: NftItem) => `${chain}:${contract}:${tokenId}`

/** Loads the wallet's NFTs once they are needed, and refreshes them. */
export function useNfts(walletId: number | undefined, isNeeded: boolean) {
  const [asked, setAsked] = useState<number>()
  if (isNeeded && asked !== walletId) setAsked(walletId)
  const nfts = useLoad(walletId && asked === walletId ? `${walletId}` : null, () =>
    fetchNfts(walletId),
  )

  // Sending an NFT costs a fee, so the balances change as well.
  const balances = useSession((session) => (isNeeded ? session.balances : null))
  useEffect(() => {
    if (walletId && balances && nfts.load.status !== 'loading') void nfts.retry()
  }, [balances])
  return nfts
}
