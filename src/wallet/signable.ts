import type { WalletRecord } from '../account/session'
import { isEvmChain } from '../chains/catalogue'

/** "OTHER" means that only the key page can tell. */
type SigningFamily = 'EVM' | 'TRX' | 'SOL' | 'BTC' | 'OTHER'

/** Whether this device has all, some or no keys of a private-key wallet. */
type SignState = 'unknown' | 'readonly' | 'partial' | 'full'

type Wallet = Pick<WalletRecord, 'scheme' | 'signableFamilies' | 'addresses' | 'addressList'>

export function famOfChain(chain?: string | null): SigningFamily {
  const key = chain?.toUpperCase() ?? ''
  if (key === 'TRX' || key === 'SOL') return key
  if (key === 'BTC' || key === 'BTC_TR') return 'BTC'
  return isEvmChain(key) ? 'EVM' : 'OTHER'
}

/** The families with keys on this device; unknown for threshold wallets and while loading. */
function familiesHere(wallet?: Wallet | null): readonly string[] | undefined {
  return wallet?.scheme === 'privatekey' ? (wallet.signableFamilies ?? undefined) : undefined
}

/** Whether this device has the key for a chain. Undefined means unknown: refuse only on `false`. */
export function chainSignable(wallet?: Wallet | null, chain?: string | null): boolean | undefined {
  const family = famOfChain(chain)
  return family === 'OTHER' ? undefined : familiesHere(wallet)?.includes(family)
}

export function walletSignState(wallet?: Wallet | null): SignState {
  const here = familiesHere(wallet)
  if (!wallet || !here) return 'unknown'
  if (here.length === 0) return 'readonly'
  const addressed = wallet.addressList?.length
    ? wallet.addressList.map(({ family }) => family)
    : Object.keys(wallet.addresses ?? {})
  const needed = addressed
    .map((family) => (family === 'EVM' ? 'EVM' : famOfChain(family)))
    .filter((family) => family !== 'OTHER')
  return needed.every((family) => here.includes(family)) ? 'full' : 'partial'
}
