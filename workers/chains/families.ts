import { chainRecord } from '../../src/chains/chainTable'
import type { Nodes } from '../nodes'
import type { Job, Payment, SendSigned, Signed } from './job'

type Family = {
  code(): Promise<{
    /** Sends a coin or a token; answers the transaction's hash. */
    pay(job: Job, payment: Payment, chain: string): Promise<string>
    sendSigned: SendSigned
    /** As the chain has them: the app's lists may be wrong, or come from whoever sells the token. */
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

/** Of a network that the user added, too. */
export function familyOf(chain: string): Family {
  const known: { [family: string]: Family } = families
  return known[chainRecord(chain)?.family ?? 'EVM'] ?? families.EVM
}
