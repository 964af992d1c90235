/*
 * Builds the script for a page from the session's wallet, the site's access and the chain. The
 * hook returns a function instead of a finished script, because access depends on the address and
 * is looked up in each call.
 */
import { useCallback } from 'react'
import { useSession } from '../../account/session'
import { BRAND } from '../../i18n/brand'
import { versionName } from '../../platform/appVersion'
import { originOf } from '../../platform/originOf'
import { sharedAddresses } from '../connections'
import type { Family } from '../protocol'
import { providerScript } from '../providers/providerScript'
import { useSiteAccess } from '../siteAccess'

/** Returns the script that runs before those of a page. It contains the current wallet and network. */
export function useInjectedScript(chainId: number): (url: string) => string {
  const wallet = useSession((session) => session.wallet)
  const maySeeWallet = useSiteAccess()
  // A change of wallet, chain or access gives a new function. Scripts built earlier keep their old
  // values.
  return useCallback(
    (url) => {
      // Also needed for sites without access: they get no addresses, but still the families that
      // the wallet has.
      const shared = sharedAddresses(wallet)
      return providerScript({
        known: maySeeWallet(url) ? { origin: originOf(url), addresses: shared } : null,
        families: Object.keys(shared) as Family[],
        chainId,
        walletName: BRAND.name,
        rdns: BRAND.rdns,
        appVersion: versionName(),
      })
    },
    [wallet, chainId, maySeeWallet],
  )
}
