import { use } from 'react'

let loading: Promise<typeof import('./codecs')> | undefined

/** Checksums need libraries that the first screen does without, so they come when they are wanted. */
export function loadChainCodecs() {
  loading ??= import('./codecs').catch((error) => {
    loading = undefined // the next screen tries again
    throw error
  })
  return loading
}

/** For screens that take an address; they show once it is there. */
export const useChainCodecs = () => use(loadChainCodecs())
export const useIsAddress = () => useChainCodecs().isAddress
