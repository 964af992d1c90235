import { type Hex, hexToBigInt, keccak256, numberToHex, toHex } from 'viem'
import type { Database } from '../../db'
import type { EvmChain } from '../catalogue'
import type { HeldUnits, Ledger } from '../ledger'
import { type RpcAnswer, startAnvil } from './anvil'
import { type Block, chainReader } from './reader'
import { balanceSlot, tokenCode, tokenStorage, totalSupplySlot } from './token'
import { offerOf, readTransaction } from './transaction'

const BLOCK_MS = 3000
/** Interval of the search for expired fee credits. */
const CREDIT_CHECK_MS = 10_000
/** Empty blocks mined after one with transactions, for apps that wait for several confirmations. */
const FOLLOWING_BLOCKS = 5

/**
 * The contract that returns the fee for a rollup's data on Ethereum. Here it always returns 1 gwei.
 */
const DATA_FEE_ORACLE = '0x420000000000000000000000000000000000000F'
const ONE_GWEI_CODE = '0x633b9aca0060005260206000f3'

/** Limits what has to be replayed after a crash. */
const MAX_JOURNAL_LENGTH = 200

/** Changed balances, or a block with its signed transactions. */
type Entry = { gifts: Gift[] } | { timestamp: Hex; sent: Hex[] }

type Gift = { id: number; address: Hex; token: Hex | ''; units: string }

type Sent = Awaited<ReturnType<typeof readTransaction>>

export type RunningChain = Awaited<ReturnType<typeof runChain>>

export function createEvmTables(db: Database) {
  db.exec(`
    create table if not exists evm_states (
      chain text primary key, state text not null
    );
    -- Changes of a chain since its last snapshot, which takes long to write.
    create table if not exists evm_journal (
      id integer primary key, chain text not null, entry text not null
    );
    create index if not exists evm_journal_of on evm_journal (chain, id);
    create table if not exists evm_gifts (
      id integer primary key, chain text not null, address text not null, token text not null,
      units text not null
    );
  `)
}

/** Queues a balance change until the chain's node runs. Negative units reduce the balance. */
export function queueGift(db: Database, { chain, address, token, units }: HeldUnits) {
  db.run`insert into evm_gifts (chain, address, token, units)
    values (${chain}, ${address}, ${token}, ${String(units)})`
}

/** Starts the node of a chain with its saved state, and applies the queued balance changes. */
export async function runChain(db: Database, ledger: Ledger, key: string, chain: EvmChain) {
  const node = await startAnvil(chain.id, chain.baseFee)
  const reader = chainReader(node, ledger, key)
  let height = 0
  let miner: NodeJS.Timeout | undefined
  let blocksWanted = 0
  let stopped = false
  /** A mined block that isn't saved in the ledger yet. The next one is only mined afterwards. */
  let unsavedBlock: Block | undefined

  // Mining and balance changes run one after the other, because each saves the resulting state.
  let last: Promise<unknown> = Promise.resolve()
  function runSerially<Result>(task: () => Promise<Result>): Promise<Result> {
    const next = last.then(task)
    last = next.catch(() => undefined)
    return next
  }

  async function install() {
    for (const token of chain.tokens) {
      await node.call('anvil_setCode', [token.address, tokenCode])
      for (const [slot, value] of tokenStorage(token)) {
        await node.call('anvil_setStorageAt', [token.address, slot, value])
      }
    }
    if (key === 'BASE' || key === 'OPTIMISM') {
      await node.call('anvil_setCode', [DATA_FEE_ORACLE, ONE_GWEI_CODE])
    }
  }

  async function raise(token: Hex, slot: Hex, units: bigint) {
    const before = await node.call<Hex>('eth_getStorageAt', [token, slot, 'latest'])
    const after = toHex(hexToBigInt(before) + units, { size: 32 })
    await node.call('anvil_setStorageAt', [token, slot, after])
  }

  async function give(gifts: Gift[]) {
    for (const { address, token, units } of gifts) {
      if (token) {
        await raise(token, balanceSlot(address), BigInt(units))
        await raise(token, totalSupplySlot, BigInt(units))
      } else {
        const after = (await reader.unitsOf(address)) + BigInt(units)
        // Never negative: the error would block all other changes of the chain.
        await node.call('anvil_setBalance', [address, numberToHex(after > 0n ? after : 0n)])
      }
    }
  }

  /** Saves a balance from the node, without the fee credit that it contains. */
  function saveBalance({ address, token, units }: Pick<HeldUnits, 'address' | 'token' | 'units'>) {
    const lent = token ? 0n : ledger.feeCredits.left(key, address, 0)
    ledger.set(key, address, token, units > lent ? units - lent : 0n)
  }

  async function takeBack() {
    // Skips senders with pending transactions, which could not be mined without the credit.
    const waiting = ledger.pending(key).flatMap(({ hash }) => ledger.legsOf(key, hash))
    const payers = new Set(waiting.map(({ from }) => from))
    ledger.atomically(() => {
      for (const { address, units } of ledger.feeCredits.takeBack(key, payers)) {
        queueGift(db, { chain: key, address, token: '', units: -units })
      }
    })
    await giveOut()
  }

  async function giveOut() {
    const gifts = db.rows<Gift>`select * from evm_gifts where chain = ${key} order by id`
    if (!gifts.length) return
    await give(gifts)
    // Reads the balances again: a block saved in the meantime didn't contain these changes.
    const held = await Promise.all(
      gifts.map(async ({ address, token }) => {
        return { address, token, units: await reader.unitsOf(address, token) }
      }),
    )
    ledger.atomically(() => {
      held.forEach(saveBalance)
      addToJournal({ gifts })
      const last = gifts.at(-1)?.id ?? 0
      db.run`delete from evm_gifts where chain = ${key} and id <= ${last}`
    })
    await shortenJournal(MAX_JOURNAL_LENGTH)
  }

  const addToJournal = (entry: Entry) =>
    db.run`insert into evm_journal (chain, entry) values (${key}, ${JSON.stringify(entry)})`

  /** Replaces the journal by a snapshot of the chain if it has more than `maxLength` entries. */
  async function shortenJournal(maxLength: number) {
    const length = db.value<number>`select count(*) from evm_journal where chain = ${key}`
    // A snapshot with a block that isn't in the ledger yet would lose that block's payments.
    if (length <= maxLength || unsavedBlock) return
    const state = await node.call<string>('anvil_dumpState')
    ledger.atomically(() => {
      db.run`insert or replace into evm_states values (${key}, ${state})`
      db.run`delete from evm_journal where chain = ${key}`
    })
  }

  /** Repeats everything that happened since the last snapshot. */
  async function replay() {
    const rows = db.rows<{ entry: string }>`
      select entry from evm_journal where chain = ${key} order by id`
    for (const row of rows) {
      const entry: Entry = JSON.parse(row.entry)
      if ('gifts' in entry) {
        await give(entry.gifts)
        continue
      }
      for (const raw of entry.sent) {
        // A transaction that fails now must not prevent the start.
        const { error } = await node.ask('eth_sendRawTransaction', [raw])
        if (error) console.error(`Could not replay ${keccak256(raw)} on ${key}: ${error.message}`)
      }
      await node.call('evm_setTime', [entry.timestamp])
      await node.call('evm_setNextBlockTimestamp', [entry.timestamp])
      await mineBlock()
    }
    if (rows.length) await node.call('evm_setTime', [Math.floor(Date.now() / 1000)])
  }

  async function mineBlock(): Promise<Block> {
    await node.call('evm_mine')
    await node.call('anvil_setNextBlockBaseFeePerGas', [numberToHex(chain.baseFee)])
    const block = await node.call<Block>('eth_getBlockByNumber', ['latest', true])
    height = Number(block.number)
    return block
  }

  function mineSoon() {
    if (!miner && !stopped) miner = setTimeout(() => void runSerially(mine), BLOCK_MS)
  }

  async function mine() {
    miner = undefined
    try {
      if (!unsavedBlock) await dropCreditSpenders()
      unsavedBlock ??= await mineBlock()
      const { transactions } = unsavedBlock
      await saveBlock(unsavedBlock)
      unsavedBlock = undefined
      blocksWanted = transactions.length ? FOLLOWING_BLOCKS : blocksWanted - 1
      await shortenJournal(MAX_JOURNAL_LENGTH)
      if (blocksWanted > 0 || (await markDroppedAsFailed()) > 0) mineSoon()
    } catch (error) {
      if (stopped) return
      console.error(`Could not mine a block on ${key}, retrying`, error)
      mineSoon()
    }
  }

  /** Saves a block with its transactions and balances in the ledger. */
  async function saveBlock(block: Block) {
    const { transactions, held } = await reader.readBlock(block)
    const sent = await Promise.all(
      block.transactions.map(({ hash }) => node.call<Hex>('eth_getRawTransactionByHash', [hash])),
    )
    ledger.atomically(() => {
      for (const { hash, status, legs, payer, fee } of transactions) {
        ledger.save({ chain: key, hash, status, height: Number(block.number), legs })
        ledger.feeCredits.use(key, payer, fee, 0)
      }
      held.forEach(saveBalance)
      addToJournal({ timestamp: block.timestamp, sent })
    })
  }

  /**
   * Marks transactions as failed that the node has dropped, because they were replaced or are no
   * longer funded. Returns how many are still pending.
   */
  async function markDroppedAsFailed(): Promise<number> {
    let waiting = 0
    for (const { hash } of ledger.pending(key)) {
      const known = await node.call<{ blockNumber: Hex | null } | null>(
        'eth_getTransactionByHash',
        [hash],
      )
      if (known) waiting += 1
      else ledger.settle(key, hash, 'failed', 0)
    }
    return waiting
  }

  /** Accepts or rejects a signed transaction like a public node. */
  async function submit(raw: unknown): Promise<RpcAnswer> {
    let sent: Sent
    try {
      sent = await readTransaction(raw as Hex)
    } catch {
      return { error: { code: -32602, message: 'failed to decode signed transaction' } }
    }
    if (sent.chainId === undefined) {
      const message = 'only replay-protected (EIP-155) transactions allowed over RPC'
      return { error: { code: -32000, message } }
    }
    if (sent.runsCode) {
      return { error: { code: -32000, message: 'transaction type not supported' } }
    }
    const isLent = ledger.feeCredits.left(key, sent.call.from, 0) > 0n
    return isLent ? runSerially(() => forward(raw as Hex, sent)) : forward(raw as Hex, sent)
  }

  /**
   * Returns whether the sender's pending transactions transfer more than its own coins. A fee
   * credit may only pay fees.
   */
  function spendsCredit(from: string, next?: { nonce: number; value: bigint }): boolean {
    if (!ledger.feeCredits.left(key, from, 0)) return false
    const valueByNonce = new Map<number, bigint>()
    const offers = ledger
      .promised(key, from)
      .map(({ raw, units }) => ({ ...offerOf(raw as Hex), units }))
      .sort((left, right) => Number(left.price - right.price))
    for (const { nonce, units } of offers) valueByNonce.set(nonce, units)
    if (next) valueByNonce.set(next.nonce, next.value)
    const coins = [...valueByNonce.values()].reduce((sum, units) => sum + units, 0n)
    return coins > ledger.units(key, from)
  }

  /**
   * Drops transactions that were sent before their sender got a fee credit, and would now transfer
   * it.
   */
  async function dropCreditSpenders() {
    const held = new Map<string, boolean>() // cached, because a sender can have thousands of them
    for (const { hash } of ledger.pending(key)) {
      const [{ from } = { from: '' }] = ledger.legsOf(key, hash)
      if (!held.has(from)) held.set(from, spendsCredit(from))
      if (held.get(from)) await node.call('anvil_dropTransaction', [hash])
    }
  }

  /** The same error message as from public nodes. */
  async function insufficientFunds({ call, cost }: Sent): Promise<RpcAnswer> {
    const have = await reader.unitsOf(call.from)
    const figures = `address ${call.from} have ${have} want ${cost}`
    const message = `insufficient funds for gas * price + value: ${figures}`
    return { error: { code: -32000, message } }
  }

  async function forward(raw: Hex, sent: Sent): Promise<RpcAnswer> {
    const { call, nonce } = sent
    // Before sending, because no block may be mined between sending and saving.
    const legs = await reader.readIntendedLegs(call)
    if (spendsCredit(call.from, { nonce, value: call.value })) return insufficientFunds(sent)
    const answer = await node.ask('eth_sendRawTransaction', [raw])
    if (/^insufficient funds/i.test(answer.error?.message ?? '')) return insufficientFunds(sent)
    if (answer.error) return answer
    ledger.save({
      chain: key,
      hash: keccak256(raw),
      status: 'pending',
      height: 0,
      legs,
      raw,
    })
    mineSoon()
    return answer
  }

  /** Saves the block that contains a transaction. Returns false if there is none. */
  async function saveBlockOf(hash: string): Promise<boolean> {
    const receipt = await node.call<{ blockNumber: Hex } | null>('eth_getTransactionReceipt', [
      hash,
    ])
    if (!receipt) return false
    await saveBlock(await node.call<Block>('eth_getBlockByNumber', [receipt.blockNumber, true]))
    return true
  }

  async function resume() {
    const saved = db.row<{ state: string }>`select state from evm_states where chain = ${key}`
    if (saved) await node.call('anvil_loadState', [saved.state])
    else await install()
    height = Number(await node.call<Hex>('eth_blockNumber'))
    await node.call('anvil_setNextBlockBaseFeePerGas', [numberToHex(chain.baseFee)])
    await replay()
    await runSerially(takeBack)
    for (const { hash, raw } of ledger.pending(key)) {
      const { error } = await node.ask('eth_sendRawTransaction', [raw])
      if (!error) mineSoon()
      else if (!(await saveBlockOf(hash))) ledger.settle(key, hash, 'failed', 0)
    }
  }
  try {
    await resume()
  } catch (error) {
    node.stop()
    throw error
  }
  const takingBack = setInterval(() => {
    runSerially(takeBack).catch((error) =>
      console.error(`Could not take back fee credits on ${key}`, error),
    )
  }, CREDIT_CHECK_MS)
  void node.gone.then(() => {
    clearTimeout(miner)
    clearInterval(takingBack)
  })

  return {
    ask: node.serve,
    submit,
    giveOut: () => runSerially(giveOut),
    height: () => height,
    gone: node.gone,
    async stop() {
      stopped = true
      clearTimeout(miner)
      clearInterval(takingBack)
      await last
      await shortenJournal(0).catch(() => undefined) // if the node has ended, the journal remains
      node.stop()
      await node.gone
    },
  }
}
