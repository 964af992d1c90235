import AsyncStorage from '@react-native-async-storage/async-storage'
import { useEffect, useState } from 'react'
import { useSessionOf } from '../../account/session'
import { type ChosenAsset, nativeAsset, openingAsset, openingChain } from './rules/source'

const LAST_CHAIN = 'vx_last_chain'
const nothing: ChosenAsset = { chain: '', symbol: '', tokenAddress: '' }

/** The network and token to begin with, until the user or a prefill decides. */
export function useAsset(chains: readonly string[]) {
  const { balances, sendPrefill, setSendPrefill } = useSessionOf(
    'balances',
    'sendPrefill',
    'setSendPrefill',
  )
  const [asset, setAsset] = useState(nothing)
  /** The user has said what to send, or where. */
  const [picked, setPicked] = useState(false)
  const undecided = !asset.chain

  useEffect(() => {
    if (!undecided) return
    const opening = openingAsset(sendPrefill, balances, chains)
    if (opening) {
      setAsset(opening)
      if (sendPrefill?.chain === opening.chain) {
        setSendPrefill(null)
        setPicked(true)
      }
      return
    }
    let current = true
    AsyncStorage.getItem(LAST_CHAIN)
      .catch(() => null)
      .then((last) => current && setAsset(nativeAsset(openingChain(last, chains))))
    return () => {
      current = false
    }
  }, [undecided, balances, chains, sendPrefill, setSendPrefill])

  const pickAsset = (asset: ChosenAsset) => {
    setAsset(asset)
    setPicked(true)
  }
  const pickChain = (chain: string) => {
    pickAsset(nativeAsset(chain))
    AsyncStorage.setItem(LAST_CHAIN, chain).catch(() => {}) // only the next opening misses it
  }
  return { asset, setAsset, pickAsset, pickChain, picked }
}
