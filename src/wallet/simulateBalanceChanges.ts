import { api } from '../api/transport'
import { getChain } from '../chains/catalogue'
import { chainCan } from '../chains/chainTable'

const TIMEOUT_MS = 12_000

/** One change of what the wallet holds or lets others spend. */
export type BalanceChange = {
  dir: 'in' | 'out' | 'approve'
  symbol: string
  /** In whole units. */
  amount: string
  logo?: string
  contract?: string
  chainKey: string
}

/** A transaction as nodes expect it. */
export type EvmCall = { from: string; to?: string; data?: string; value: string }

type SimulatedChange = {
  changeType?: string
  assetType?: string
  symbol?: string
  name?: string
  amount?: string | number
  from?: string
  to?: string
  contractAddress?: string
  logo?: string
}

type Simulation = { result?: { changes?: SimulatedChange[]; error?: string } }

/** "fails" when the chain would refuse the transaction, null when nobody can tell. */
export type Outcome = BalanceChange[] | 'fails' | null

/** What the service expects a transaction to change. */
export async function simulateBalanceChanges(chain: string, call: EvmCall): Promise<Outcome> {
  const { from, to } = call
  // Nodes simulate calls, not the making of a contract.
  if (!chainCan(chain, 'simulation') || !from || !to) return null
  try {
    const body = { chain, ...call }
    const answer = await api<Simulation>('POST', '/v1/consumer/evm/simulate', body, TIMEOUT_MS)
    const { changes, error } = answer?.result ?? {}
    if (error === 'reverted') return 'fails'
    return Array.isArray(changes) ? ownChanges(changes, chain, from) : null
  } catch {
    return null
  }
}

/** The changes that concern the wallet. */
function ownChanges(changes: SimulatedChange[], chain: string, own: string): BalanceChange[] {
  const isOwn = (address?: string) => address?.toLowerCase() === own.toLowerCase()

  const direction = ({ changeType, from, to }: SimulatedChange) => {
    if (changeType === 'APPROVE') return 'approve'
    if (changeType !== 'TRANSFER') return null
    return isOwn(from) ? 'out' : isOwn(to) ? 'in' : null
  }

  return changes.flatMap((change) => {
    const { amount, assetType, symbol, name, logo, contractAddress } = change
    const dir = direction(change)
    if (!dir || !amount) return []
    const coin = assetType === 'NATIVE' ? (getChain(chain)?.native ?? 'ETH') : name
    return [
      {
        dir,
        symbol: symbol || coin || 'TOKEN',
        amount: String(amount),
        logo,
        contract: contractAddress,
        chainKey: chain,
      },
    ]
  })
}
