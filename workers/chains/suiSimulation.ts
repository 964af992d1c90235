import { SimulationError, type SuiClientTypes } from '@mysten/sui/client'
import { Transaction } from '@mysten/sui/transactions'
import { fromBase64, normalizeStructTag, SUI_TYPE_ARG, toBase64 } from '@mysten/sui/utils'
import { ensureReasonableFee, insufficientBalance } from './job'
import { NoAnswerError } from './node'
import { type Named, objectsIn, readSui } from './readSui'
import {
  failedSimulation,
  GIVES_OBJECTS,
  type SimulationResult,
  TAKES_MORE,
  unknownResult,
  withDecimals,
  worstOf,
} from './simulationResult'
import { clientOf, holderOf } from './suiObjects'

const SUI = normalizeStructTag(SUI_TYPE_ARG)

function readPlan(text: string): Transaction {
  try {
    const bytes = text.startsWith('{') ? new TextEncoder().encode(text) : fromBase64(text)
    const isPlan = bytes[0] === '{'.charCodeAt(0)
    return Transaction.from(isPlan ? new TextDecoder().decode(bytes) : bytes)
  } catch {
    throw new Error('交易数据无法识别')
  }
}

/** Completes a site's transaction, which may lack gas and object versions. */
export async function complete(node: string, owner: string, text: string): Promise<Uint8Array> {
  const transaction = readPlan(text)
  transaction.setSenderIfNotSet(owner)
  if (transaction.getData().sender !== owner) throw new Error('这笔交易不属于当前钱包')
  const built = await transaction.build({ client: await clientOf(node) }).catch((error) => {
    if (error instanceof SimulationError) throw new Error('这笔交易预计会失败,不会有任何效果')
    throw /gas coins/.test(error) ? insufficientBalance() : new NoAnswerError()
  })
  ensureReasonableFee('SUI', Number(Transaction.from(built).getData().gasData.budget) / 1e9)
  return built
}

/** Returns the owned objects that a transaction uses. Nobody else can change them. */
const broughtAlong = (transaction: string) =>
  Transaction.from(transaction)
    .getData()
    .inputs.map(({ Object: object }) => object?.ImmOrOwnedObject?.objectId)

const SHOWN = { effects: true, balanceChanges: true, objectTypes: true } as const

async function foresee(
  node: string,
  owner: string,
  transaction: string,
): Promise<SimulationResult> {
  const client = await clientOf(node)
  const [named, trial] = await Promise.all([
    objectsIn(node, transaction),
    client.simulateTransaction({
      transaction: fromBase64(transaction),
      include: SHOWN,
    }),
  ])
  const said = readSui(named, owner, transaction)
  const { changes, ...simulation } = worstOf(said, readTrial(trial, named, owner, transaction))
  // Only program calls can bring something in return. Ignore gains that the node reports for a
  // plain payment.
  const isPayment = said.changes.length > 0 && !said.risks.includes(TAKES_MORE)
  const shown = changes.filter(({ units }) => !isPayment || units.startsWith('-'))
  return withDecimals({ ...simulation, changes: shown }, async ({ token }) => {
    if (!token) return 9
    return (await client.getCoinMetadata({ coinType: token })).coinMetadata?.decimals ?? 0
  })
}

/** Returns what a complete transaction does to its sender. */
export const simulateSui = (...request: Parameters<typeof foresee>): Promise<SimulationResult> =>
  foresee(...request).catch(() => unknownResult)

/** Completes a site's transaction, so that the sheet shows exactly what gets signed. */
export async function prepareSui(node: string, owner: string, text: string) {
  const transaction = toBase64(await complete(node, owner, text))
  return { transaction, simulation: await simulateSui(node, owner, transaction) }
}

const COIN = /^0x0*2::coin::Coin</

function readTrial(
  { Transaction: done }: SuiClientTypes.SimulateTransactionResult<typeof SHOWN>,
  named: Named,
  owner: string,
  transaction: string,
): SimulationResult {
  if (!done) return failedSimulation
  const { balanceChanges, objectTypes, effects } = done
  const own = balanceChanges.filter(({ address }) => address === owner)
  const recipients = balanceChanges
    .filter(({ address, amount }) => BigInt(amount) > 0n && address !== owner)
    .map(({ address }) => address)
  const changes = own.map(({ coinType, amount: units }) => {
    const token = normalizeStructTag(coinType)
    return { token: token === SUI ? undefined : token, units }
  })
  const brought = broughtAlong(transaction)
  // Deleted objects have a type only in the state before.
  const types = new Map([
    ...named.map(({ objectId, type }) => [objectId, type] as const),
    ...Object.entries(objectTypes),
  ])
  const things = effects.changedObjects.filter(
    ({ objectId }) => !COIN.test(types.get(objectId) ?? ''),
  )
  const usesOwn = things.some(({ objectId }) => brought.includes(objectId))
  const given = things.filter(({ objectId, inputState, outputState, outputOwner, idOperation }) => {
    const holder = holderOf(outputOwner)
    const isOthers = holder !== undefined && holder !== owner
    // A part can leave as a new object while the original stays.
    if (idOperation === 'Created') return usesOwn && isOthers
    // An object inside another one can come from the user's own kiosk.
    if (outputState === 'ObjectWrite') return isOthers || (!holder && brought.includes(objectId))
    if (inputState !== 'Exists') return false
    const isPaidOut = recipients.length > 0 && brought.includes(objectId) // such as a stake
    return idOperation === 'Deleted' ? isPaidOut : true
  })
  const takers = given.flatMap(({ outputOwner }) => holderOf(outputOwner) ?? [])
  return {
    changes,
    recipients: [...new Set([...recipients, ...takers])],
    risks: given.length > 0 ? [GIVES_OBJECTS] : [],
  }
}
