import { isEvmChain } from './catalogue'

type Wallet = { addresses?: Readonly<Record<string, string | undefined>> | null }

/** A wallet has one address for all EVM chains; any other chain has its own. Empty without one. */
export const addressOn = (wallet: Wallet | null | undefined, chain: string): string =>
  wallet?.addresses?.[isEvmChain(chain) ? 'EVM' : chain] ?? ''
