import type { WalletRecord } from '../account/session'
import { isEvmChain } from '../chains/catalogue'

/** "OTHER" families are not judged here; the key worker decides. */
type SigningFamily = 'EVM' | 'TRX' | 'SOL' | 'BTC' | 'OTHER'

/** How much of a private-key wallet this device can sign for. */
type SignState = 'unknown' | 'readonly' | 'partial' | 'full'

type Wallet = Pick<WalletRecord, 'scheme' | 'signableFamilies' | 'addresses' | 'addressList'>

export function famOfChain(chain?: string | null): SigningFamily {
  const key = chain?.toUpperCase() ?? ''
  if (key === 'TRX' || key === 'SOL') return key
  if (key === 'BTC' || key === 'BTC_TR') return 'BTC'
  return isEvmChain(key) ? 'EVM' : 'OTHER'
}

/** The families whose keys are here; unknown for threshold wallets and until the worker answered. */
function familiesHere(wallet?: Wallet | null): readonly string[] | undefined {
  return wallet?.scheme === 'privatekey' ? (wallet.signableFamilies ?? undefined) : undefined
}

/** Whether this device holds the key for a chain. Only `false` is a reason to refuse. */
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
