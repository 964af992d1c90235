import { useMemo } from 'react'
import { useSession } from '../../account/session'
import { BRAND } from '../../i18n/brand'
import { versionName } from '../../platform/appVersion'
import { sharedAddresses } from '../connections'
import type { Family } from '../protocol'
import { providerScript } from '../providers/providerScript'

type Page = {
  viewSecret: string
  chainId: number
  /** Of the page that shows. */
  url: string
  /** Whether that page, and only its site, knows the wallet from the start. */
  maySeeWallet: boolean
}

/** Empty for text that is no address: no page has that origin. */
function originOf(url: string): string {
  try {
    return new URL(url).origin
  } catch {
    return ''
  }
}

/** What every page gets before its own scripts, with the wallet and the network of the moment. */
export function useFirstScript({ viewSecret, chainId, url, maySeeWallet }: Page): string {
  const addresses = useSession((session) => session.wallet?.addresses)
  const origin = originOf(url)
  return useMemo(() => {
    const shared = sharedAddresses(addresses)
    return providerScript({
      viewSecret,
      known: maySeeWallet ? { origin, addresses: shared } : null,
      families: Object.keys(shared) as Family[],
      chainId,
      walletName: BRAND.name,
      rdns: BRAND.rdns,
      appVersion: versionName(),
    })
  }, [viewSecret, addresses, origin, chainId, maySeeWallet])
}
