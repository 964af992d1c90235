import { useSyncExternalStore } from 'react'
import { CHAINS, getChain, onChains } from './catalogue'

/** The live list for what is drawn. */
export const useChains = () => useSyncExternalStore(onChains, () => CHAINS)

/** `getChain` for what is drawn: the official list may arrive, or change, while it stands. */
export const useChain = (key?: string | null) => useSyncExternalStore(onChains, () => getChain(key))
