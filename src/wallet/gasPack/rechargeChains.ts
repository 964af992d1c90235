/*
 * Picks the chains offered for top-ups, keeping those where the wallet has an address and the
 * service lists a token, and finds the receiving address on a chain.
 */
import type { GasStatus } from '../../api/wallet'
import { addressOn } from '../../chains/addressOn'
import { getChain, isEvmChain } from '../../chains/catalogue'

/** The chains a wallet can top up from. */
export function rechargeChains(
  status: GasStatus,
  wallet: Parameters<typeof addressOn>[0],
  configured: readonly string[],
) {
  // An empty list counts as missing, so the configured chains apply.
  const offered = status.rechargeChains?.length ? status.rechargeChains : configured
  return offered
    .filter((chain) => addressOn(wallet, chain) && status.rechargeTokens?.[chain]?.length)
    .map((key) => ({ key, label: getChain(key)?.name ?? key }))
}

/** Where top-ups from a chain go. */
export const depositAddress = (status: GasStatus, chain: string): string =>
  status.depositAddress?.[isEvmChain(chain) ? 'EVM' : chain] ?? ''
