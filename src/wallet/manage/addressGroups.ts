/*
 * Reduces a wallet's address record to the entries to display, with the shared EVM address first.
 */
import { getChain, getChains, isEvmChain } from '../../chains/catalogue'

export type AddressGroup = { key: string; label: string; address: string }

/** Returns the addresses of a wallet without duplicates: EVM chains share one. */
export function addrGroups(addresses: Readonly<Record<string, string>> = {}): AddressGroup[] {
  const evmChains = getChains().filter(({ family }) => family === 'EVM')
  // An explicit `EVM` entry wins, then the first filled one in catalogue order, not record order.
  const evm = addresses.EVM || evmChains.map(({ key }) => addresses[key]).find(Boolean)
  const groups: AddressGroup[] = evm
    ? [{ key: 'EVM', label: 'EVM(ETH/BSC/Base/Arb…)', address: evm }]
    : []
  for (const [key, address] of Object.entries(addresses)) {
    if (!address || key === 'EVM' || isEvmChain(key)) continue
    // A chain that the catalogue doesn't know is labelled with its key.
    groups.push({ key, label: getChain(key)?.name ?? key, address })
  }
  return groups
}
