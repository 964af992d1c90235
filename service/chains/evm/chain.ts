import { type Hex, hexToBigInt, keccak256, numberToHex, toHex } from 'viem'
import type { Database } from '../../db'
import type { EvmChain } from '../catalogue'
import type { HeldUnits, Ledger } from '../ledger'
import { type RpcAnswer, startAnvil } from './anvil'
import { type Block, chainReader } from './reader'
import { balanceSlot, tokenCode, tokenStorage, totalSupplySlot } from './token'
import { offerOf, readTransaction } from './transaction'

const BLOCK_MS = 3000
/** How often the chain looks for lent fees that nobody has used in time. */
const TAKE_BACK_MS = 10_000
/** Blocks that follow one with transactions, for callers who wait for several confirmations. */
const FOLLOWING_BLOCKS = 5

/** Where rollups answer the price of their data on Ethereum, and a contract that says 1 gwei. */
const DATA_FEE_ORACLE = '0x420000000000000000000000000000000000000F'
const ONE_GWEI_CODE = '0x633b9aca0060005260206000f3'

/** So much is done again, at most, after a crash. */
const MAX_JOURNAL_LENGTH = 200

/** Gifts that were given out, or a block with its transactions as they were sent. */
type Entry = { gifts: Gift[] } | { timestamp: Hex; sent: Hex[] }

type Gift = { id: number; address: Hex; token: Hex | ''; units: string }

type Sent = Awaited<ReturnType<typeof readTransaction>>

export type RunningChain = Awaited<ReturnType<typeof runChain>>

export function createEvmTables(db: Database) {
  db.exec(`
    create table if not exists evm_states (
      chain text primary key, state text not null
    );
    -- What happened to a chain since its state was written, which grows with all it ever did.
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

/** Notes what a chain has to give, or to take where it is negative, as soon as it runs. */
export function owe(db: Database, { chain, address, token, units }: HeldUnits) {
  db.run`insert into evm_gifts (chain, address, token, units)
    values (${chain}, ${address}, ${token}, ${String(units)})`
}

/** Starts one chain where it stopped, and gives out what it owes. */
export async function runChain(db: Database, ledger: Ledger, key: string, chain: EvmChain) {
  const node = await startAnvil(chain.id, chain.baseFee)
  const reader = chainReader(node, ledger, key)
  let height = 0
  let miner: NodeJS.Timeout | undefined
  let blocksWanted = 0
  let stopped = false
  /** A block that the ledger does not know yet; no other one follows before it does. */
  let unbooked: Block | undefined

  // Mining and gifts follow one another: each ends by saving the state it left.
  let last: Promise<unknown> = Promise.resolve()
  function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const next = last.then(work)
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
        // One payer who owes more than there is must not keep the chain from giving.
        await node.call('anvil_setBalance', [address, numberToHex(after > 0n ? after : 0n)])
      }
    }
  }

  /** What the node shows as somebody's coins, less what is only lent for fees. */
  function setHeld({ address, token, units }: Pick<HeldUnits, 'address' | 'token' | 'units'>) {
    const lent = token ? 0n : ledger.feeCredits.left(key, address, 0)
    ledger.set(key, address, token, units > lent ? units - lent : 0n)
  }

  async function takeBack() {
    // A transaction that lost its fee would never stand in a block.
    const waiting = ledger.pending(key).flatMap(({ hash }) => ledger.legsOf(key, hash))
    const payers = new Set(waiting.map(({ from }) => from))
    ledger.atomically(() => {
      for (const { address, units } of ledger.feeCredits.takeBack(key, payers)) {
        owe(db, { chain: key, address, token: '', units: -units })
      }
    })
    await giveOut()
  }

  async function giveOut() {
    const gifts = db.rows<Gift>`select * from evm_gifts where chain = ${key} order by id`
    if (!gifts.length) return
    await give(gifts)
    // A block that was booked meanwhile did not know the gift yet.
    const held = await Promise.all(
      gifts.map(async ({ address, token }) => {
        return { address, token, units: await reader.unitsOf(address, token) }
      }),
    )
    ledger.atomically(() => {
      held.forEach(setHeld)
      note({ gifts })
      const last = gifts.at(-1)?.id ?? 0
      db.run`delete from evm_gifts where chain = ${key} and id <= ${last}`
    })
    await shortenJournal(MAX_JOURNAL_LENGTH)
  }

  const note = (entry: Entry) =>
    db.run`insert into evm_journal (chain, entry) values (${key}, ${JSON.stringify(entry)})`

  /** Writes the whole state in place of a journal that has become longer than `most`. */
  async function shortenJournal(most: number) {
    const length = db.value<number>`select count(*) from evm_journal where chain = ${key}`
    // A state with a block that nobody has heard of would keep its payments from ever arriving.
    if (length <= most || unbooked) return
    const state = await node.call<string>('anvil_dumpState')
    ledger.atomically(() => {
      db.run`insert or replace into evm_states values (${key}, ${state})`
      db.run`delete from evm_journal where chain = ${key}`
    })
  }

  /** Does again what happened since the state was written. */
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
        // One that fails now must not keep the chain from starting.
        const { error } = await node.ask('eth_sendRawTransaction', [raw])
        if (error) console.error(`${key} could not do ${keccak256(raw)} again: ${error.message}`)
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
    if (!miner && !stopped) miner = setTimeout(() => void inTurn(mine), BLOCK_MS)
  }

  async function mine() {
    miner = undefined
    try {
      if (!unbooked) await holdLent()
      unbooked ??= await mineBlock()
      const { transactions } = unbooked
      await book(unbooked)
      unbooked = undefined
      blocksWanted = transactions.length ? FOLLOWING_BLOCKS : blocksWanted - 1
      await shortenJournal(MAX_JOURNAL_LENGTH)
      if (blocksWanted > 0 || (await dropLost()) > 0) mineSoon()
    } catch (error) {
      if (stopped) return
      console.error(`A block of ${key} has to wait`, error)
      mineSoon()
    }
  }

  /** Writes a new block into the ledger. */
  async function book(block: Block) {
    const { transactions, held } = await reader.readBlock(block)
    const sent = await Promise.all(
      block.transactions.map(({ hash }) => node.call<Hex>('eth_getRawTransactionByHash', [hash])),
    )
    ledger.atomically(() => {
      for (const { hash, status, legs, payer, fee } of transactions) {
        ledger.save({ chain: key, hash, status, height: Number(block.number), legs })
        ledger.feeCredits.use(key, payer, fee, 0)
      }
      held.forEach(setHeld)
      note({ timestamp: block.timestamp, sent })
    })
  }

  /** Marks what the node threw out (replaced, or no longer paid for); answers how many still wait. */
  async function dropLost(): Promise<number> {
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

  /** Hands a signed transaction to the node, as any public node would take it. */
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
    return isLent ? inTurn(() => hand(raw as Hex, sent)) : hand(raw as Hex, sent)
  }

  /** Lent coins pay fees alone: what an address's transactions move has to be there beside them. */
  function movesLent(from: string, next?: { nonce: number; value: bigint }): boolean {
    if (!ledger.feeCredits.left(key, from, 0)) return false
    const promised = new Map<number, bigint>()
    const offers = ledger
      .promised(key, from)
      .map(({ raw, units }) => ({ ...offerOf(raw as Hex), units }))
      .sort((one, other) => Number(one.price - other.price))
    for (const { nonce, units } of offers) promised.set(nonce, units)
    if (next) promised.set(next.nonce, next.value)
    const coins = [...promised.values()].reduce((sum, units) => sum + units, 0n)
    return coins > ledger.units(key, from)
  }

  /** What was waiting before its sender was lent something must not take that along. */
  async function holdLent() {
    const held = new Map<string, boolean>() // anybody can have thousands of them waiting
    for (const { hash } of ledger.pending(key)) {
      const [{ from } = { from: '' }] = ledger.legsOf(key, hash)
      if (!held.has(from)) held.set(from, movesLent(from))
      if (held.get(from)) await node.call('anvil_dropTransaction', [hash])
    }
  }

  /** In the words of public nodes, with their figures. */
  async function tooLittle({ call, cost }: Sent): Promise<RpcAnswer> {
    const have = await reader.unitsOf(call.from)
    const figures = `address ${call.from} have ${have} want ${cost}`
    const message = `insufficient funds for gas * price + value: ${figures}`
    return { error: { code: -32000, message } }
  }

  async function hand(raw: Hex, sent: Sent): Promise<RpcAnswer> {
    const { call, nonce } = sent
    const legs = await reader.meantLegs(call) // no block may come between sending and noting it
    if (movesLent(call.from, { nonce, value: call.value })) return tooLittle(sent)
    const answer = await node.ask('eth_sendRawTransaction', [raw])
    if (/^insufficient funds/i.test(answer.error?.message ?? '')) return tooLittle(sent)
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

  /** Books the block that a transaction stands in, if there is one. */
  async function findBlock(hash: string): Promise<boolean> {
    const receipt = await node.call<{ blockNumber: Hex } | null>('eth_getTransactionReceipt', [
      hash,
    ])
    if (!receipt) return false
    await book(await node.call<Block>('eth_getBlockByNumber', [receipt.blockNumber, true]))
    return true
  }

  async function goOn() {
    const saved = db.row<{ state: string }>`select state from evm_states where chain = ${key}`
    if (saved) await node.call('anvil_loadState', [saved.state])
    else await install()
    height = Number(await node.call<Hex>('eth_blockNumber'))
    await node.call('anvil_setNextBlockBaseFeePerGas', [numberToHex(chain.baseFee)])
    await replay()
    await inTurn(takeBack)
    for (const { hash, raw } of ledger.pending(key)) {
      const { error } = await node.ask('eth_sendRawTransaction', [raw])
      if (!error) mineSoon()
      else if (!(await findBlock(hash))) ledger.settle(key, hash, 'failed', 0)
    }
  }
  try {
    await goOn()
  } catch (error) {
    node.stop()
    throw error
  }
  const takingBack = setInterval(() => {
    inTurn(takeBack).catch((error) => console.error(`${key} could not take fees back`, error))
  }, TAKE_BACK_MS)
  void node.gone.then(() => {
    clearTimeout(miner)
    clearInterval(takingBack)
  })

  return {
    ask: node.serve,
    submit,
    giveOut: () => inTurn(giveOut),
    height: () => height,
    gone: node.gone,
    async stop() {
      stopped = true
      clearTimeout(miner)
      clearInterval(takingBack)
      await last
      await shortenJournal(0).catch(() => undefined) // a node that has gone leaves the journal
      node.stop()
      await node.gone
    },
  }
}
