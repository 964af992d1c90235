import { useCallback } from 'react'
import { useSession } from '../account/session'
import { hostsOf, ownerOf, useConnections } from './connections'
import { connectionKeyOf, isTrustedDapp } from './trustedHosts'

/** Returns whether a page may see the wallet, or undefined while the connections load. */
export function useSiteAccess(): (url: string) => boolean | undefined {
  const owner = useSession((state) => ownerOf(state.wallet?.addresses))
  const connections = useConnections()

  return useCallback(
    (url) => {
      const site = connectionKeyOf(url)
      if (!owner || !site) return undefined
      if (isTrustedDapp(url)) return true
      return connections ? hostsOf(connections, owner).includes(site) : undefined
    },
    [owner, connections],
  )
}
