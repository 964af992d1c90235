import { chainRecord } from '../../src/chains/chainTable'
import type { Nodes } from '../nodes'
import type { Job, Payment, SendSigned, Signed } from './job'

type Family = {
  code(): Promise<{
    /** Sends the native coin or a token, and returns the transaction hash. */
    pay(job: Job, payment: Payment, chain: string): Promise<string>
    sendSigned: SendSigned
    /**
     * Read from the chain, because the app's token lists may be wrong or come from the seller of
     * the token.
     */
    decimalsOf(node: string, token: string): Promise<number>
  }>
  node(nodes: Nodes, chain: string): string
}

export const families: Record<Signed['family'], Family> = {
  EVM: { code: () => import('./evm'), node: ({ evm }, chain) => evm(chain) },
  TRX: { code: () => import('./tron'), node: ({ tron }) => tron },
  SOL: { code: () => import('./solana'), node: ({ solana }) => solana },
  SUI: { code: () => import('./sui'), node: ({ sui }) => sui },
  BTC: { code: () => import('./bitcoin'), node: ({ bitcoin }) => bitcoin },
}

/** Also for networks that the user added. */
export function familyOf(chain: string): Family {
  const known: { [family: string]: Family } = families
  return known[chainRecord(chain)?.family ?? 'EVM'] ?? families.EVM
}
