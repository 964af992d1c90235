import type { ChainFamily } from '../../chains/chainTable'

/** The families whose addresses the address book takes. */
export const CONTACT_FAMILIES: readonly { key: ChainFamily; label: string }[] = [
  { key: 'EVM', label: 'EVM' },
  { key: 'SOL', label: 'Solana' },
  { key: 'SUI', label: 'Sui' },
  { key: 'TRX', label: 'Tron' },
  { key: 'BTC', label: 'Bitcoin' },
  { key: 'DOGE', label: 'Dogecoin' },
  { key: 'LTC', label: 'Litecoin' },
  { key: 'XRP', label: 'XRP' },
  { key: 'COSMOS', label: 'Cosmos' },
  { key: 'INJ', label: 'Injective' },
  { key: 'TON', label: 'TON' },
  { key: 'APTOS', label: 'Aptos' },
  { key: 'NEAR', label: 'NEAR' },
]

/** Contacts without a family are from when there was only one. */
export const familyLabel = (family?: string): string =>
  CONTACT_FAMILIES.find(({ key }) => key === (family || 'EVM'))?.label ?? String(family)
