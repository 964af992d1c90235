import { useMemo } from 'react'
import { useSession } from '../../account/session'
import { BRAND } from '../../i18n/brand'
import { versionName } from '../../platform/appVersion'
import { providerScript } from '../providers/providerScript'
import { originOf } from './originOf'

type Page = {
  viewSecret: string
  chainId: number
  /** Of the page that shows. */
  url: string
  /** Whether that page, and only its site, knows the EVM address from the start. */
  maySeeAddress: boolean
}

/** What every page gets before its own scripts, with the wallet and the network of the moment. */
export function useFirstScript({ viewSecret, chainId, url, maySeeAddress }: Page): string {
  const addresses = useSession((session) => session.wallet?.addresses)
  const origin = originOf(url)
  return useMemo(() => {
    const { EVM, SOL = '', SUI = '', TRX = '', BTC_TR = '' } = addresses ?? {}
    return providerScript({
      viewSecret,
      selected: maySeeAddress && EVM ? { address: EVM, origin } : null,
      chainId,
      addresses: { solana: SOL, sui: SUI, tron: TRX, taproot: BTC_TR },
      walletName: BRAND.name,
      rdns: BRAND.rdns,
      appVersion: versionName(),
    })
  }, [viewSecret, addresses, origin, chainId, maySeeAddress])
}
