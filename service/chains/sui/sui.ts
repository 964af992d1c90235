import { createHash, randomBytes } from 'node:crypto'
import { type ObjectRef, Transaction, TransactionDataBuilder } from '@mysten/sui/transactions'
import { fromBase64, normalizeSuiAddress, toBase64 } from '@mysten/sui/utils'
import { isValidTransactionSignature } from '@mysten/sui/verify'
import { base58 } from '@scure/base'
import { DAY } from '../../../src/platform/durations'
import type { Service } from '../../context'
import type { Ledger, Leg } from '../ledger'
import { nextBlock } from '../nextBlock'
import { type Coin, coinStore, coinType, digestOf, objectBytes, objectType, SUI } from './coins'
import { type Execution, execute, GAS_PRICE, type Plan } from './execution'
import { addGasData, readPlan } from './plan'
import { serveQueries } from './queries'
import { gasUsed, rawEffects } from './rawEffects'

const CONFIRM_MS = 2500
const CHECKPOINT_MS = 250
const FIRST_CHECKPOINT_AT = Date.UTC(2024, 0, 1)
const PAGE = 50

const checkpoint = () => Math.floor((Date.now() - FIRST_CHECKPOINT_AT) / CHECKPOINT_MS)
const epoch = () => Math.floor((Date.now() - FIRST_CHECKPOINT_AT) / DAY)

/** The token address in the ledger, which is empty for SUI. */
const tokenOf = (type: string) => (type === SUI ? '' : type)

const refused = (message: string) => new Error(`Transaction is rejected: ${message}`)

/**
 * The local Sui chain: stores coins as versioned objects, and answers the GraphQL queries of the
 * chain's library.
 */
export function sui({ app, db }: Pick<Service, 'app' | 'db'>, ledger: Ledger) {
  db.exec(
    'create table if not exists sui_results (digest text primary key, answer text not null) without rowid',
  )
  const coins = coinStore(db)
  const next = nextBlock(CONFIRM_MS)
  const chainDigest = base58.encode(createHash('sha256').update(`${ledger.seed} SUI`).digest())

  /**
   * Returns a coin that a transaction uses. Throws unless it belongs to the owner and has this
   * version.
   */
  function requireCoin({ objectId, version, digest }: ObjectRef, owner: string): Coin {
    const coin = coins.find(objectId)
    if (!coin) throw refused(`Object ${objectId} does not exist`)
    if (coin.version !== Number(version) || digestOf(coin) !== digest) {
      throw refused(
        `Object ID ${objectId} Version ${version} is not available for consumption, current version: ${coin.version}`,
      )
    }
    if (coin.owner !== owner) {
      throw refused(`Object ${objectId} is owned by account address ${coin.owner}`)
    }
    return coin
  }

  function read(text: string) {
    try {
      const bytes = fromBase64(text)
      const data = Transaction.from(bytes).getData()
      return { bytes, data, digest: TransactionDataBuilder.getDigestFromBytes(bytes) }
    } catch {
      throw new Error('Could not decode the transaction')
    }
  }

  function check({ data }: ReturnType<typeof read>, isSimulation: boolean): Plan {
    const sender = normalizeSuiAddress(data.sender ?? '')
    const { gasData, expiration, inputs } = data
    const payer = normalizeSuiAddress(gasData.owner ?? sender)
    const [budget, price] = [BigInt(gasData.budget ?? 0), BigInt(gasData.price ?? 0)]
    const during = expiration?.ValidDuring
    const lastEpoch = expiration?.Epoch ?? during?.maxEpoch
    if (lastEpoch != null && Number(lastEpoch) < epoch()) throw refused('Transaction Expired')
    if (during && during.chain !== chainDigest) throw refused('Invalid chain id')
    if (price < GAS_PRICE) throw refused(`Gas price ${price} under reference gas price`)

    const payment = gasData.payment ?? []
    const references = inputs.flatMap((input) => {
      if (!input.Object && !input.Pure)
        throw refused(`${input.$kind} is not available on this chain`)
      if (!input.Object) return []
      const owned = input.Object.ImmOrOwnedObject
      if (!owned) throw refused('Only owned objects exist on this chain')
      return [owned]
    })
    const ids = [...payment, ...references].map(({ objectId }) => objectId)
    if (new Set(ids).size < ids.length) throw refused('Mutable object used more than once')
    for (const reference of references) requireCoin(reference, sender)
    const gasCoins = payment.map((reference) => requireCoin(reference, payer))
    if (gasCoins.some(({ type }) => type !== SUI)) throw refused('Gas object is not a SUI coin')
    if (!gasCoins.length) {
      if (!isSimulation) throw refused('No gas payment')
      // A simulation without a gas payment runs with unlimited funds.
      gasCoins.push({ id: '0x0', version: 1, owner: payer, type: SUI, balance: 10n ** 18n })
    }
    const available = gasCoins.reduce((sum, { balance }) => sum + balance, 0n)
    if (available < budget) {
      throw refused(`Balance of gas object ${available} is lower than the needed amount: ${budget}`)
    }
    return { sender, budget, price, gasCoins, inputs, commands: data.commands }
  }

  /** Returns the balance changes by owner and coin type. */
  function balanceChanges({ gasCoins, inputs }: Plan, { created, mutated }: Execution) {
    const changes = new Map<string, { address: string; coinType: string; amount: bigint }>()
    const change = ({ owner: address, type: coinType, balance }: Coin, sign: bigint) => {
      const key = `${address} ${coinType}`
      const { amount } = changes.get(key) ?? { amount: 0n }
      changes.set(key, { address, coinType, amount: amount + sign * balance })
    }
    const spent = inputs.flatMap(
      (input) => coins.find(input.Object?.ImmOrOwnedObject?.objectId ?? '') ?? [],
    )
    for (const coin of [...gasCoins, ...spent]) change(coin, -1n)
    for (const coin of [...created, ...mutated]) change(coin, 1n)
    return [...changes.values()].flatMap(({ amount, ...whose }) =>
      amount ? { ...whose, amount: String(amount) } : [],
    )
  }

  /** Returns the result of a transaction in the node's format. */
  function describe(digest: string, plan: Plan, outcome: Execution) {
    const { error, created, mutated, deleted } = outcome
    const changedObjects = [...created, ...mutated, ...deleted].map((coin) => ({
      objectId: coin.id,
      objectType: objectType(coin),
    }))
    return {
      digest,
      signatures: [],
      effects: {
        status: error ? 'FAILURE' : 'SUCCESS',
        executionError: error ? { message: error } : null,
        epoch: { epochId: epoch() },
        timestamp: new Date().toISOString(),
        gasEffects: { gasSummary: gasUsed(outcome) },
        effectsBcs: toBase64(rawEffects(digest, epoch(), outcome)),
        effectsJson: { changedObjects },
        balanceChangesJson: balanceChanges(plan, outcome),
      },
    }
  }

  async function submit(text: string, signatures: string[]) {
    const transaction = read(text)
    const { bytes, data, digest } = transaction
    const signers = new Set([data.sender, data.gasData.owner ?? data.sender])
    for (const address of signers) {
      const valid = await Promise.all(
        signatures.map((signature) =>
          isValidTransactionSignature(bytes, signature, { address: address ?? '' }),
        ),
      )
      if (!valid.includes(true)) throw refused(`Invalid user signature: none of ${address}`)
    }
    const known = answerOf(digest)
    if (known) return known

    const plan = check(transaction, false)
    const outcome = execute(plan, digest, coins.find)
    const answer = describe(digest, plan, outcome)
    const legs: Leg[] = answer.effects.balanceChangesJson
      .map(({ address, coinType, amount }) => {
        return { from: plan.sender, to: address, token: tokenOf(coinType), units: BigInt(amount) }
      })
      .filter(({ to, units }) => to !== plan.sender && units > 0n)
    if (!legs.length) legs.push({ from: plan.sender, to: plan.sender, token: '', units: 0n })
    ledger.atomically(() => {
      for (const { id } of outcome.deleted) coins.remove(id)
      for (const coin of [...outcome.created, ...outcome.mutated]) coins.write(coin)
      db.run`insert into sui_results values (${digest}, ${JSON.stringify(answer)})`
      ledger.save({ chain: 'SUI', hash: digest, status: 'pending', height: 0, legs })
    })
    confirmSoon(digest)
    return answer
  }

  function answerOf(digest: string): ReturnType<typeof describe> | undefined {
    const row = db.row<{ answer: string }>`select answer from sui_results where digest = ${digest}`
    return row && JSON.parse(row.answer)
  }

  /** Updates the ledger after the next checkpoint. The coins themselves have changed already. */
  function confirmSoon(digest: string) {
    next.soon(() => {
      const { status, balanceChangesJson = [] } = answerOf(digest)?.effects ?? {}
      ledger.atomically(() => {
        const became = status === 'FAILURE' ? 'failed' : 'confirmed'
        ledger.settle('SUI', digest, became, checkpoint())
        for (const { address, coinType } of balanceChangesJson) updateBalance(address, coinType)
      })
    })
  }

  const updateBalance = (owner: string, type: string) =>
    ledger.set('SUI', owner, tokenOf(type), coins.total(owner, type))

  const describeObject = (coin: Coin) => {
    const contents = { type: { repr: objectType(coin) }, json: { balance: String(coin.balance) } }
    return {
      address: coin.id,
      version: coin.version,
      digest: digestOf(coin),
      owner: { __typename: 'AddressOwner', address: { address: coin.owner } },
      objectBcs: toBase64(objectBytes(coin)),
      contents,
      asMoveObject: { contents },
    }
  }

  function simulate(text: string) {
    const transaction = read(text)
    const plan = check(transaction, true)
    const outcome = execute(plan, transaction.digest, coins.find)
    return describe(transaction.digest, plan, outcome)
  }

  const toSimulation = (transaction: object) => ({
    simulateTransaction: { effects: { transaction } },
  })
  const system = () => ({
    epochId: epoch(),
    referenceGasPrice: String(GAS_PRICE),
    startTimestamp: new Date(FIRST_CHECKPOINT_AT + epoch() * DAY).toISOString(),
    protocolConfigs: { protocolVersion: 100 },
  })

  serveQueries(app, '/chain/sui', {
    getChainIdentifier: () => ({ checkpoint: { digest: chainDigest } }),
    getCurrentSystemState: () => ({ epoch: system() }),
    getReferenceGasPrice: () => ({ epoch: system() }),
    getBalance({ owner, coinType: type }: { owner: string; coinType?: string }) {
      const repr = coinType(type ?? SUI)
      const totalBalance = String(coins.total(normalizeSuiAddress(owner), repr))
      return { address: { balance: { coinType: { repr }, totalBalance, addressBalance: '0' } } }
    },
    getCoins({ owner, type, cursor }: { owner: string; type: string; cursor?: string }) {
      const held = coins.of(normalizeSuiAddress(owner), coinType(type.replace(/^[^<]*<|>$/g, '')))
      const rest = cursor ? held.filter(({ id }) => id > cursor) : held
      const nodes = rest.slice(0, PAGE).map(describeObject)
      const hasNextPage = rest.length > nodes.length
      const pageInfo = { hasNextPage, endCursor: nodes.at(-1)?.address ?? null }
      return { address: { objects: { nodes, pageInfo } } }
    },
    getCoinMetadata({ coinType: type }: { coinType: string }) {
      const token = coinType(type)
      const known = token === SUI ? { symbol: 'SUI', decimals: 9 } : ledger.token('SUI', token)
      return { coinMetadata: known ? { ...known, name: known.symbol, description: '' } : null }
    },
    multiGetObjects: ({ objectKeys }: { objectKeys: { address: string }[] }) => ({
      multiGetObjects: objectKeys.slice(0, PAGE).map(({ address }) => {
        const coin = coins.find(normalizeSuiAddress(address))
        return coin ? describeObject(coin) : null
      }),
    }),
    simulateTransaction: ({ transaction }: { transaction: { bcs: { value: string } } }) =>
      toSimulation(simulate(transaction.bcs.value)),
    /** Completes a transaction with coin versions and gas data. */
    resolveTransaction({ transaction }: { transaction: object }) {
      const plan = readPlan(transaction, coins.find)
      const owner = normalizeSuiAddress(plan.gasData.owner ?? plan.sender ?? '')
      const full = addGasData(plan, coins.of(owner, SUI), (text) => {
        const { computationCost, storageCost } = simulate(text).effects.gasEffects.gasSummary
        return BigInt(computationCost) * 2n + BigInt(storageCost)
      })
      return toSimulation({ ...simulate(full), transactionBcs: full })
    },
    async executeTransaction(sent: { transactionDataBcs: string; signatures: string[] }) {
      const transaction = await submit(sent.transactionDataBcs, sent.signatures)
      return { executeTransaction: { effects: { transaction } } }
    },
    getTransactionBlock: ({ digest }: { digest: string }) => ({
      transaction: answerOf(digest) ?? null,
    }),
  })

  for (const { hash } of ledger.pending('SUI')) confirmSoon(hash)

  return {
    give(_chain: string, owner: string, token: string, balance: bigint) {
      const type = token || SUI
      ledger.atomically(() => {
        const id = `0x${randomBytes(32).toString('hex')}`
        coins.write({ id, version: 1, owner, type, balance })
        updateBalance(owner, type)
      })
    },
    height: checkpoint,
    close: next.stop,
  }
}
