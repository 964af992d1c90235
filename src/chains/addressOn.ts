import { isEvmChain } from './catalogue'

type Wallet = { addresses?: Readonly<Record<string, string | undefined>> | null }

/** Returns the wallet's address on a chain, or an empty string. All EVM chains share one address. */
export const addressOn = (wallet: Wallet | null | undefined, chain: string): string =>
  wallet?.addresses?.[isEvmChain(chain) ? 'EVM' : chain] ?? ''
