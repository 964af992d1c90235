import { bcs } from '@mysten/sui/bcs'

type Reference = { objectId: string; version: number; digest: string }
type Owned = { owner: { AddressOwner: string }; reference: Reference }

type Effects = {
  status: { status: string }
  executedEpoch: string
  gasUsed: Record<
    'computationCost' | 'storageCost' | 'storageRebate' | 'nonRefundableStorageFee',
    string
  >
  transactionDigest: string
  created: Owned[]
  mutated: Owned[]
  deleted: Reference[]
  gasObject: Owned
}

/** The effects as the bytes that nodes answer on request. */
export function rawEffects(effects: Effects): Uint8Array {
  const owned = ({ reference, owner }: Owned) => [reference, owner] as const
  const failed = { error: { $kind: 'InvariantViolation', InvariantViolation: true }, command: null }
  return bcs.TransactionEffects.serialize({
    V1: {
      status:
        effects.status.status === 'success' ? { Success: true } : { Failure: failed as never },
      executedEpoch: effects.executedEpoch,
      gasUsed: effects.gasUsed,
      modifiedAtVersions: effects.mutated.map(({ reference: { objectId, version } }) => [
        objectId,
        version - 1,
      ]),
      sharedObjects: [],
      transactionDigest: effects.transactionDigest,
      created: effects.created.map(owned) as never,
      mutated: effects.mutated.map(owned) as never,
      unwrapped: [],
      deleted: effects.deleted,
      unwrappedThenDeleted: [],
      wrapped: [],
      gasObject: owned(effects.gasObject) as never,
      eventsDigest: null,
      dependencies: [],
    },
  }).toBytes()
}
