import { getChain } from '../../chains/catalogue'

export type AddressGroup = { key: string; label: string; address: string }

/** All of these name the one address that a wallet has on every EVM chain. */
const EVM_ALIASES = [
  'ETH',
  'BSC',
  'BASE',
  'ARBITRUM',
  'POLYGON',
  'OPTIMISM',
  'AVALANCHE',
  'EVM',
] as const

/** A wallet's addresses, each once. */
export function addrGroups(addresses: Readonly<Record<string, string>> = {}): AddressGroup[] {
  const evm = addresses.EVM || EVM_ALIASES.map((key) => addresses[key]).find(Boolean)
  const groups: AddressGroup[] = evm
    ? [{ key: 'EVM', label: 'EVM(ETH/BSC/Base/Arb…)', address: evm }]
    : []
  for (const [key, address] of Object.entries(addresses)) {
    if (!address || (EVM_ALIASES as readonly string[]).includes(key)) continue
    groups.push({ key, label: getChain(key)?.name ?? key, address })
  }
  return groups
}
