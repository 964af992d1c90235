/*
 * Turns the outcome of an execution into the binary effects that Sui clients decode. References
 * and digests are computed from the coins as given, so these must already carry their new version
 * and balance.
 */
import { bcs } from '@mysten/sui/bcs'
import { type Coin, refOf } from './coins'
import type { Execution } from './execution'

export const gasUsed = ({ gas }: Execution) => ({
  computationCost: String(gas.computation),
  storageCost: String(gas.storage),
  storageRebate: String(gas.rebate),
  nonRefundableStorageFee: '0',
})

/** Serializes the effects of a transaction like a node does. */
export function rawEffects(transactionDigest: string, epoch: number, outcome: Execution) {
  const { error, created, mutated, deleted, gasCoin } = outcome
  const owned = (coin: Coin) => [refOf(coin), { AddressOwner: coin.owner }] as never
  // Each failure is encoded as the same kind, whatever its message says. The text in `error` only
  // decides between failure and success here.
  const failed = { error: { $kind: 'InvariantViolation', InvariantViolation: true }, command: null }
  return bcs.TransactionEffects.serialize({
    V1: {
      status: error ? { Failure: failed as never } : { Success: true },
      executedEpoch: epoch,
      gasUsed: gasUsed(outcome),
      modifiedAtVersions: mutated.map(({ id, version }) => [id, version - 1]),
      sharedObjects: [],
      transactionDigest,
      created: created.map(owned),
      mutated: mutated.map(owned),
      unwrapped: [],
      deleted: deleted.map(refOf),
      unwrappedThenDeleted: [],
      wrapped: [],
      gasObject: owned(gasCoin),
      eventsDigest: null,
      dependencies: [],
    },
  }).toBytes()
}
