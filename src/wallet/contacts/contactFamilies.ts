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

const base58 = (pattern: string) => new RegExp(pattern.replaceAll('#', '[1-9A-HJ-NP-Za-km-z]'))

const FORMS: { readonly [family in ChainFamily]?: RegExp } = {
  EVM: /^0x[0-9a-fA-F]{40}$/,
  TRX: base58('^T#{33}$'),
  SOL: base58('^#{32,44}$'),
  SUI: /^0x[0-9a-fA-F]{64}$/,
  BTC: base58('^(bc1[a-z0-9]{20,87}|[13]#{25,34})$'),
  DOGE: base58('^[DA9]#{25,34}$'),
  LTC: base58('^(ltc1[a-z0-9]{20,87}|[LM3]#{25,34})$'),
  XRP: base58('^r#{24,34}$'),
  COSMOS: /^[a-z]{2,16}1[a-z0-9]{38}$/,
  INJ: /^inj1[a-z0-9]{38}$/,
  TON: /^([EU]Q[\w-]{46}|-?\d:[0-9a-fA-F]{64})$/,
  APTOS: /^0x[0-9a-fA-F]{1,64}$/,
  NEAR: /^[a-z0-9_-]{2,64}(\.[a-z0-9_-]+)*$/,
}

/** Whether a text can be an address of a family. A family without a known form takes any text. */
export function isValidContactAddress(family: ChainFamily, text: string): boolean {
  const address = text.trim()
  return address !== '' && (FORMS[family]?.test(address) ?? true)
}
