import { useSyncExternalStore } from 'react'
import { getChain, getChains, onChains } from './catalogue'

/** Returns the current chains, and renders again when the official list arrives. */
export const useChains = () => useSyncExternalStore(onChains, getChains)

/** `getChain` for components: renders again when the official list arrives. */
export const useChain = (key?: string | null) => useSyncExternalStore(onChains, () => getChain(key))
