import { SimulationError } from '@mysten/sui/client'
import { Transaction } from '@mysten/sui/transactions'
import { fromBase64, normalizeStructTag, SUI_TYPE_ARG, toBase64 } from '@mysten/sui/utils'
import {
  type Foreseen,
  failedTrial,
  GIVES_OBJECTS,
  TAKES_MORE,
  unforeseen,
  worseOf,
} from './foreseen'
import { ensureUsualFee, tooLittle } from './job'
import { NoAnswerError, patiently, rpc } from './node'
import { clientOf, holderOf } from './suiObjects'
import { readSui } from './suiWords'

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

/** A page's transaction, complete or as a plan that still lacks gas and object versions. */
export async function complete(node: string, owner: string, text: string): Promise<Uint8Array> {
  const transaction = readPlan(text)
  transaction.setSenderIfNotSet(owner)
  if (transaction.getData().sender !== owner) throw new Error('这笔交易不属于当前钱包')
  const built = await transaction.build({ client: await clientOf(node) }).catch((error) => {
    if (error instanceof SimulationError) throw new Error('这笔交易预计会失败,不会有任何效果')
    throw /gas coins/.test(error) ? tooLittle() : new NoAnswerError()
  })
  ensureUsualFee('SUI', Number(Transaction.from(built).getData().gasData.budget) / 1e9)
  return built
}

type Trial = {
  effects: { status: { status: string } }
  balanceChanges: { owner: unknown; coinType: string; amount: string }[]
  objectChanges: {
    type: string
    objectId?: string
    objectType?: string
    owner?: unknown
    recipient?: unknown
  }[]
}

/** The objects that a transaction brings along; nobody else can touch them. */
const broughtAlong = (transaction: string) =>
  Transaction.from(transaction)
    .getData()
    .inputs.map(({ Object: object }) => object?.ImmOrOwnedObject?.objectId)

/** What a complete transaction does to its owner's wallet. */
export const foreseeSui = (node: string, owner: string, transaction: string): Promise<Foreseen> =>
  patiently(async () => {
    const [said, tried] = await Promise.all([
      readSui(node, owner, transaction),
      tryOut(node, owner, transaction),
    ])
    const { changes, ...foreseen } = worseOf(said, tried)
    // Only programs exchange. Otherwise nothing comes for a payment, whatever a node shows.
    const isPayment = said.changes.length > 0 && !said.risks.includes(TAKES_MORE)
    const shown = changes.filter(({ units }) => !isPayment || units.startsWith('-'))
    return counted(node, { ...foreseen, changes: shown })
  }).catch(() => unforeseen)

/** Completes a page's transaction for its owner's eyes: what is shown is what gets signed. */
export async function prepareSui(node: string, owner: string, text: string) {
  const transaction = toBase64(await complete(node, owner, text))
  return { transaction, foreseen: await foreseeSui(node, owner, transaction) }
}

/** With the places behind the point, for whoever reads it. */
async function counted(node: string, foreseen: Foreseen): Promise<Foreseen> {
  const changes = foreseen.changes.map(async ({ token, units }) => {
    if (!token) return { units, decimals: 9 }
    const coin = await rpc<{ decimals: number } | null>(node, 'suix_getCoinMetadata', [token])
    return { token, units, decimals: coin?.decimals ?? 0 }
  })
  return { ...foreseen, changes: await Promise.all(changes) }
}

async function tryOut(node: string, owner: string, transaction: string): Promise<Foreseen> {
  const trial = await rpc<Trial>(node, 'sui_dryRunTransactionBlock', [transaction])
  if (trial.effects.status.status !== 'success') return failedTrial
  const own = trial.balanceChanges.filter((change) => holderOf(change) === owner)
  const recipients = trial.balanceChanges
    .filter(({ amount }) => BigInt(amount) > 0n)
    .flatMap((change) => holderOf(change) ?? [])
    .filter((holder) => holder !== owner)
  const changes = own.map(({ coinType, amount: units }) => {
    const token = normalizeStructTag(coinType)
    return { token: token === SUI ? undefined : token, units }
  })
  const brought = broughtAlong(transaction)
  const things = trial.objectChanges.filter(
    ({ objectType = '' }) => !objectType.startsWith('0x2::coin::Coin<'),
  )
  const usesOwn = things.some(({ objectId }) => brought.includes(objectId))
  const given = things.filter((change) => {
    const { type, objectId } = change
    const holder = holderOf(change)
    // A part of something can leave as a new object, while the rest stays.
    if (type === 'created') return usesOwn && holder !== undefined && holder !== owner
    if (type !== 'mutated') {
      const isPaidOut = type === 'deleted' && recipients.length > 0 // such as a stake
      return ['transferred', 'wrapped'].includes(type) || (isPaidOut && brought.includes(objectId))
    }
    // Inside of another object it can come from a shop of the wallet's own.
    return holder !== owner && (holder !== undefined || brought.includes(objectId))
  })
  const takers = given.flatMap((change) => holderOf(change) ?? [])
  return {
    changes,
    recipients: [...new Set([...recipients, ...takers])],
    risks: given.length > 0 ? [GIVES_OBJECTS] : [],
  }
}
