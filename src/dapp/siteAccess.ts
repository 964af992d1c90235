import { useCallback } from 'react'
import { useSession } from '../account/session'
import { hostsOf, ownerOf, useConnections } from './connections'
import { connectionKeyOf, isTrustedDapp } from './trustedHosts'

/** Whether the page at an address may see the wallet; undefined while that is unknown. */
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
