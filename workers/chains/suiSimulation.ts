/*
 * Completes a site's transaction and works out what it would do to the wallet. The bytes from
 * complete are read in two independent ways: readSui derives the losses from the commands, and
 * readResult interprets the node's simulation. Both results are merged with worstOf, so the node's
 * answer alone doesn't decide what is displayed. Errors while completing reach the caller, but an
 * error during the simulation turns into unknownResult.
 */
import { SimulationError, type SuiClientTypes } from '@mysten/sui/client'
import { Transaction } from '@mysten/sui/transactions'
import { fromBase64, normalizeStructTag, SUI_TYPE_ARG, toBase64 } from '@mysten/sui/utils'
import { ensureReasonableFee, insufficientBalance } from './job'
import { NoAnswerError } from './node'
import { type LoadedObjects, objectsIn, readSui } from './readSui'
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

/**
 * Normalized like the types in readResult, since the comparison there is between plain strings.
 */
const SUI = normalizeStructTag(SUI_TYPE_ARG)

function readPlan(text: string): Transaction {
  try {
    // Sites send JSON, base64 of JSON or base64 of the binary format. A brace can't occur in
    // base64, so it identifies plain JSON, and after decoding the first byte decides between the
    // other two.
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
  // The sender is filled in only if it is missing, so a different one that the site has set is
  // refused here.
  if (transaction.getData().sender !== owner) throw new Error('这笔交易不属于当前钱包')
  // The build asks the node for whatever is missing and can simulate to find a budget, which is
  // why a SimulationError can occur here.
  const bytes = await transaction.build({ client: await clientOf(node) }).catch((error) => {
    if (error instanceof SimulationError) throw new Error('这笔交易预计会失败,不会有任何效果')
    throw /gas coins/.test(error) ? insufficientBalance() : new NoAnswerError()
  })
  // Reads the budget from the finished bytes, because the build may have chosen it. It is the most
  // that the fee can reach.
  ensureReasonableFee('SUI', Number(Transaction.from(bytes).getData().gasData.budget) / 1e9)
  return bytes
}

/** Returns the owned objects that a transaction uses. Nobody else can change them. */
const ownedInputs = (transaction: string) =>
  Transaction.from(transaction)
    .getData()
    .inputs.map(({ Object: object }) => object?.ImmOrOwnedObject?.objectId)

const INCLUDED = { effects: true, balanceChanges: true, objectTypes: true } as const

async function runSimulation(
  node: string,
  owner: string,
  transaction: string,
): Promise<SimulationResult> {
  const client = await clientOf(node)
  const [objects, result] = await Promise.all([
    objectsIn(node, transaction),
    client.simulateTransaction({
      transaction: fromBase64(transaction),
      include: INCLUDED,
    }),
  ])
  const decoded = readSui(objects, owner, transaction)
  const { changes, ...simulation } = worstOf(
    decoded,
    readResult(result, objects, owner, transaction),
  )
  // Only program calls can bring something in return. Ignore gains that the node reports for a
  // plain payment.
  const isPayment = decoded.changes.length > 0 && !decoded.risks.includes(TAKES_MORE)
  // Units are decimal strings, so the minus sign identifies a loss: -1000 stays, 46000000 is
  // dropped.
  const displayed = changes.filter(({ units }) => !isPayment || units.startsWith('-'))
  return withDecimals({ ...simulation, changes: displayed }, async ({ token }) => {
    // A change without a token is in SUI, whose decimals are known without a query. A token
    // without metadata gets 0 decimals.
    if (!token) return 9
    return (await client.getCoinMetadata({ coinType: token })).coinMetadata?.decimals ?? 0
  })
}

/** Returns what a complete transaction does to its sender. */
export const simulateSui = (
  ...request: Parameters<typeof runSimulation>
): Promise<SimulationResult> => runSimulation(...request).catch(() => unknownResult)

/** Completes a site's transaction, so that the sheet shows exactly what gets signed. */
export async function prepareSui(node: string, owner: string, text: string) {
  const transaction = toBase64(await complete(node, owner, text))
  return { transaction, simulation: await simulateSui(node, owner, transaction) }
}

/**
 * Matches the short and the padded form of the address. Other types of the module, such as
 * TreasuryCap, don't match and are treated as objects that can be given away.
 */
const COIN = /^0x0*2::coin::Coin</

function readResult(
  { Transaction: transactionResult }: SuiClientTypes.SimulateTransactionResult<typeof INCLUDED>,
  objects: LoadedObjects,
  owner: string,
  transaction: string,
): SimulationResult {
  // A failed simulation has its data in another field, so this one is undefined.
  if (!transactionResult) return failedSimulation
  const { balanceChanges, objectTypes, effects } = transactionResult
  const ownChanges = balanceChanges.filter(({ address }) => address === owner)
  const recipients = balanceChanges
    .filter(({ address, amount }) => BigInt(amount) > 0n && address !== owner)
    .map(({ address }) => address)
  const changes = ownChanges.map(({ coinType, amount: units }) => {
    const token = normalizeStructTag(coinType)
    return { token: token === SUI ? undefined : token, units }
  })
  // Inputs that are not owned objects give undefined here, which never equals an object id.
  const inputIds = ownedInputs(transaction)
  // Deleted objects have a type only in the state before.
  const types = new Map([
    ...objects.map(({ objectId, type }) => [objectId, type] as const),
    ...Object.entries(objectTypes),
  ])
  // Coins are left out, because the balance changes already cover them. An object of unknown type
  // stays in, so it can still cause a warning.
  const changedObjects = effects.changedObjects.filter(
    ({ objectId }) => !COIN.test(types.get(objectId) ?? ''),
  )
  const changesOwnObject = changedObjects.some(({ objectId }) => inputIds.includes(objectId))
  const givenAway = changedObjects.filter(
    ({ objectId, inputState, outputState, outputOwner, idOperation }) => {
      // Undefined for objects that are shared, immutable or inside another object.
      const holder = holderOf(outputOwner)
      const isOtherHolder = holder !== undefined && holder !== owner
      // A part can leave as a new object while the original stays.
      if (idOperation === 'Created') return changesOwnObject && isOtherHolder
      // An object inside another one can come from the user's own kiosk.
      if (outputState === 'ObjectWrite')
        return isOtherHolder || (!holder && inputIds.includes(objectId))
      // From here on the object no longer exists on its own. One that didn't exist before was only
      // temporary. If it existed and was not deleted, it was wrapped into another object, which
      // counts as given away.
      if (inputState !== 'Exists') return false
      const isPaidOut = recipients.length > 0 && inputIds.includes(objectId) // such as a stake
      return idOperation === 'Deleted' ? isPaidOut : true
    },
  )
  // Objects without a holder address, such as wrapped ones, add no recipient.
  const newHolders = givenAway.flatMap(({ outputOwner }) => holderOf(outputOwner) ?? [])
  return {
    changes,
    recipients: [...new Set([...recipients, ...newHolders])],
    risks: givenAway.length > 0 ? [GIVES_OBJECTS] : [],
  }
}
