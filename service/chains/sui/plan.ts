/*
 * Completes a transaction that a client has only partly built. The first step looks up the coins
 * named in the inputs and fills in their current version and digest; the second picks the coins
 * that pay for gas and returns the built transaction as base64. If no budget is set, a trial build
 * is priced by the caller's function, and its answer becomes the budget.
 */
import { GrpcTypes, parseGrpcTransactionResponse } from '@mysten/sui/grpc'
import { TransactionDataBuilder } from '@mysten/sui/transactions'
import { normalizeSuiAddress, toBase64 } from '@mysten/sui/utils'
import { type Coin, refOf } from './coins'
import { GAS_PRICE } from './execution'

/**
 * Reads a transaction that the chain's library has not completed yet, and adds the versions of its
 * coins.
 */
export function readPlan(plan: object, find: (id: string) => Coin | undefined) {
  const transaction = GrpcTypes.Transaction.fromJson(plan as never)
  const program = transaction.kind?.data
  if (program?.oneofKind !== 'programmableTransaction') throw new Error('Unknown kind')
  for (const input of program.programmableTransaction.inputs) {
    // Inputs that already have a kind, such as plain values or complete references, stay as they
    // are.
    if (input.kind || !input.objectId) continue
    const coin = find(normalizeSuiAddress(input.objectId))
    if (!coin) throw new Error(`Object ${input.objectId} does not exist`)
    const { version, digest } = refOf(coin)
    const kind = GrpcTypes.Input_InputKind.IMMUTABLE_OR_OWNED
    Object.assign(input, { kind, version: BigInt(version), digest })
  }
  const read = parseGrpcTransactionResponse({ transaction } as never, {
    include: { transaction: true },
  })
  return TransactionDataBuilder.restore((read.Transaction ?? read.FailedTransaction).transaction)
}

const MAX_GAS_COINS = 256
/** Limits the gas budget of the simulation, which is not available for payments. */
const MAX_BUDGET = 100_000_000n

/** Adds the gas payment and budget, unless the transaction has them already. */
export function addGasData(
  plan: TransactionDataBuilder,
  coins: Coin[],
  costOf: (transaction: string) => bigint,
): string {
  const { gasData, inputs } = plan
  // A coin that the commands use as an input can't pay for gas as well.
  const used = new Set(inputs.map(({ Object: object }) => object?.ImmOrOwnedObject?.objectId))
  const free = coins.filter(({ id }) => !used.has(id)).slice(0, MAX_GAS_COINS)
  const payment = gasData.payment?.length ? gasData.payment : free.map(refOf)
  if (!payment.length) throw new Error('Unable to perform gas selection: insufficient SUI balance')
  const price = Number(gasData.price) || String(GAS_PRICE)
  const build = (budget: bigint) =>
    toBase64(plan.build({ overrides: { gasData: { payment, price, budget: String(budget) } } }))
  const held = free.reduce((sum, { balance }) => sum + balance, 0n)
  const budget = BigInt(gasData.budget ?? 0)
  // A budget of 0 counts as missing. With 30,000,000 units in free coins the trial gets all of
  // them, with 5,000,000,000 it gets 100,000,000.
  return build(budget || costOf(build(held < MAX_BUDGET ? held : MAX_BUDGET)))
}
