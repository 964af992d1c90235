import type { GasStatus } from '../../api/wallet'
import { isEvmChain } from '../../chains/catalogue'
import { addressOn } from '../send/rules/source'

const LABELS = new Map([
  ['BSC', 'BSC'],
  ['ETH', 'Ethereum'],
  ['SOL', 'Solana'],
  ['TRX', 'TRON'],
  ['BASE', 'Base'],
  ['POLYGON', 'Polygon'],
  ['ARBITRUM', 'Arbitrum'],
])

/** The chains a wallet can top up from. */
export function rechargeChains(
  status: GasStatus,
  addresses: Readonly<Record<string, string>> | undefined,
  configured: readonly string[],
) {
  const offered = status.rechargeChains?.length ? status.rechargeChains : configured
  return offered
    .filter((chain) => addressOn(addresses, chain) && status.rechargeTokens?.[chain]?.length)
    .map((key) => ({ key, label: LABELS.get(key) ?? key }))
}

/** Where top-ups from a chain go. */
export const depositAddress = (status: GasStatus, chain: string): string =>
  status.depositAddress?.[isEvmChain(chain) ? 'EVM' : chain] ?? ''
