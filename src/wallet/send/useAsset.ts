/*
 * Holds the coin that the send form works on. While the asset has no chain, an effect fills it in:
 * a prefill on one of the given chains wins, otherwise the cached last payment and last chain go
 * through the opening rules. `picked` tells a deliberate choice from a guess, which callers can
 * still replace with `setAsset`.
 */
import { useEffect, useState } from 'react'
import { useSessionOf } from '../../account/session'
import { cacheKey } from '../../account/sessionCache'
import { readCache, writeCache } from '../../platform/cache'
import { lastChain } from '../pickers/AssetChoice'
import type { Asset } from './rules/amount'
import {
  type ChosenAsset,
  nativeAsset,
  openingAsset,
  openingChain,
  wantedAsset,
} from './rules/source'

const NO_ASSET: ChosenAsset = { chain: '', symbol: '', tokenAddress: '' }

/** Selects the first network and token until the user or a link chooses. */
export function useAsset(chains: readonly string[]) {
  const { user, balances, sendPrefill, setSendPrefill } = useSessionOf(
    'user',
    'balances',
    'sendPrefill',
    'setSendPrefill',
  )
  const lastSent = cacheKey.lastSent(user?.id ?? 0)
  const [asset, setAsset] = useState(NO_ASSET)
  /** The user has chosen the coin or the network. */
  const [picked, setPicked] = useState(false)
  const isUnset = !asset.chain

  useEffect(() => {
    if (!isUnset) return
    if (sendPrefill && chains.includes(sendPrefill.chain)) {
      setAsset(wantedAsset(sendPrefill, balances))
      // Used up here, so that a later mount of the form doesn't start from it again.
      setSendPrefill(null)
      setPicked(true)
      return
    }
    // The reads finish later. If the balances, the chains or the asset change first, the cleanup
    // clears this flag, and the outdated result can't overwrite the newer state.
    let current = true
    Promise.all([readCache<Asset>(lastSent), lastChain()]).then(([asset, chain]) => {
      if (!current) return
      setAsset(openingAsset(balances, chains, asset) ?? nativeAsset(openingChain(chain, chains)))
    })
    return () => {
      current = false
    }
  }, [isUnset, balances, chains, sendPrefill, setSendPrefill, lastSent])

  const pickAsset = (asset: ChosenAsset) => {
    setAsset(asset)
    setPicked(true)
  }
  const pickChain = (chain: string) => pickAsset(nativeAsset(chain))
  /** Keeps the asset for the next payment. Its recipient may use another network. */
  const startNext = () => {
    setPicked(false)
    void writeCache(lastSent, asset)
  }
  return { asset, setAsset, pickAsset, pickChain, picked, startNext }
}
