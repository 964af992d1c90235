/*
 * Simulates a Bitcoin node whose blocks follow the clock. A submitted transaction is parsed,
 * checked against the outputs it spends and stored with height 0, which means pending. A timer
 * later gives it a real height and updates the balances of everyone involved. The coin store holds
 * transactions and outputs, while the ledger holds the history and balances derived from them, so
 * both are written together in `ledger.atomically`.
 */
import { setImmediate } from 'node:timers/promises'
import { bytesToHex, hexToBytes } from '@noble/curves/utils.js'
import type { Transaction } from '@scure/btc-signer'
import type { Service } from '../../context'
import { address, text } from '../../fields'
import { takes } from '../../requests'
import type { Ledger } from '../ledger'
import { nextBlock } from '../nextBlock'
import { addressOf, coinStore, type Output, outputsOf, parse } from './coins'
import { isSpendAllowed } from './signatures'

const CONFIRM_MS = 3000
const BLOCK_MS = 600_000
const FIRST_BLOCK_AT = Date.UTC(2024, 0, 1)
const FIRST_HEIGHT = 823_786
const DUST = 294n
/**
 * Nodes don't relay larger transactions, which take too long to check: each signature covers all of
 * it.
 */
const MAX_VIRTUAL_BYTES = 100_000

/** Satoshis per virtual byte. */
const FEES = { fastestFee: 4, halfHourFee: 3, hourFee: 2, economyFee: 1, minimumFee: 1 }
const LITECOIN_FEES = { fastestFee: 3, halfHourFee: 2, hourFee: 1, economyFee: 1, minimumFee: 1 }

/**
 * One block per ten minutes since the start date: a day later the height is 144 higher. It is
 * never 0 in practice, which matters because a stored height of 0 marks a pending transaction.
 */
const tip = () => FIRST_HEIGHT + Math.floor((Date.now() - FIRST_BLOCK_AT) / BLOCK_MS)

/** Wallets list Taproot addresses as a separate chain, although both share the same blocks. */
export const bitcoinChainOf = (address: string) => (address.startsWith('bc1p') ? 'BTC_TR' : 'BTC')

/**
 * Its message is sent to the client with status 400. Other errors are rethrown as failures of the
 * server.
 */
class RefusedTransaction extends Error {}

/** The local Bitcoin chain, with the REST API of a block explorer. */
export function bitcoin({ app, db }: Pick<Service, 'app' | 'db'>, ledger: Ledger) {
  const coins = coinStore(db)
  const next = nextBlock(CONFIRM_MS)

  // Finds the output behind each input. A pending spender is reported as a conflict, a confirmed
  // one like a missing output. Whether the output itself is confirmed isn't checked, so pending
  // change can be spent at once.
  function spentOutputs(transaction: Transaction): Output[] {
    const spent = Array.from({ length: transaction.inputsLength }, (_, index) => {
      const { txid = new Uint8Array(), index: vout = 0 } = transaction.getInput(index)
      const output = coins.output(bytesToHex(txid), vout)
      const spender = coins.transaction(output?.spent_by ?? '')
      if (spender?.height === 0) throw new RefusedTransaction('txn-mempool-conflict')
      if (!output || spender) throw new RefusedTransaction('bad-txns-inputs-missingorspent')
      return output
    })
    // Two inputs that name the same output would otherwise count its value twice.
    const names = new Set(spent.map(({ txid, vout }) => `${txid}:${vout}`))
    if (names.size < spent.length) throw new RefusedTransaction('bad-txns-inputs-duplicate')
    return spent
  }

  async function check(transaction: Transaction, spent: Output[]) {
    const outputs = outputsOf(transaction)
    if (!spent.length || !outputs.length) throw new RefusedTransaction('bad-txns-vin-empty')
    // Scripts that start with 0x6a (OP_RETURN) only carry data and can't be spent, so they may
    // hold less.
    if (outputs.some(({ amount, script }) => amount < DUST && script[0] !== 0x6a)) {
      throw new RefusedTransaction('dust')
    }
    const paid = outputs.reduce((sum, { amount }) => sum + amount, 0n)
    // The fee is whatever the outputs leave over: inputs of 300,000 and outputs of 123,456 and
    // 175,544 pay 1,000. At the minimum rate, a transaction of 200 virtual bytes needs at least
    // 200.
    const fee = spent.reduce((sum, { value }) => sum + BigInt(value), 0n) - paid
    if (fee < 0n) throw new RefusedTransaction('bad-txns-in-belowout')
    if (fee < BigInt(transaction.vsize * FEES.minimumFee)) {
      throw new RefusedTransaction('min relay fee not met')
    }
    // Every check gets the full list, because a Taproot signature normally covers the amounts and
    // scripts of all inputs, not just its own.
    const locks = spent.map(({ script, value }) => ({
      script: hexToBytes(script),
      amount: BigInt(value),
    }))
    const isSigned = (index: number) => {
      try {
        return isSpendAllowed(transaction, index, locks)
      } catch {
        return false // a malformed key or signature
      }
    }
    for (const index of locks.keys()) {
      await setImmediate() // lets other requests run in between
      if (isSigned(index)) continue
      throw new RefusedTransaction('mandatory-script-verify-flag-failed (Signature check failed)')
    }
  }

  // The cheap size check comes before the signatures. The outputs are read twice, because `check`
  // gives way to other requests.
  async function submit(raw: string): Promise<string> {
    let transaction: Transaction
    try {
      transaction = parse(raw)
    } catch {
      throw new RefusedTransaction('TX decode failed')
    }
    const { id, vsize } = transaction
    if (vsize > MAX_VIRTUAL_BYTES) throw new RefusedTransaction('tx-size')
    const readSpent = () => {
      if (coins.transaction(id)) throw new RefusedTransaction('txn-already-in-mempool')
      return spentOutputs(transaction)
    }
    await check(transaction, readSpent())
    // From here to the end of the write there must be no `await`. Otherwise two payments could
    // both find the same output unspent.
    const spent = readSpent() // another transaction may have spent them

    const own = new Set(spent.map(({ address }) => address))
    const from = spent[0]?.address ?? ''
    ledger.atomically(() => {
      coins.add(raw, 0)
      for (const output of spent) coins.spend(output, id)
      const paid = outputsOf(transaction).map(({ script, amount }) => {
        return { from, to: addressOf(script), token: '', units: amount }
      })
      // Change isn't part of the history: a payment of 123,456 with 175,544 back to the sender
      // gives one leg of 123,456. If no output goes to another address, the first one stands for
      // the transfer.
      const toOthers = paid.filter(({ to }) => to && !own.has(to))
      const legs = toOthers.length ? toOthers : paid.slice(0, 1)
      ledger.save({ chain: 'BTC', hash: id, status: 'pending', height: 0, legs })
    })
    confirmSoon(id)
    return id
  }

  // Confirms the transaction, settles its history entry and updates the balances in one step, so
  // readers don't see one without the others. The set keeps a sender who also receives change from
  // being updated twice.
  function confirmSoon(txid: string) {
    next.soon(() => {
      ledger.atomically(() => {
        coins.confirm(txid, tip())
        ledger.settle('BTC', txid, 'confirmed', tip())
        const made = outputsOf(parse(coins.transaction(txid)?.raw ?? ''))
        const holders = [
          ...coins.spentBy(txid).map(({ address }) => address),
          ...made.map(({ script }) => addressOf(script)),
        ]
        for (const holder of new Set(holders)) if (holder) updateBalance(holder)
      })
    })
  }

  // Sets the total from the stored coins instead of adding a difference, so running it again does
  // no harm.
  const updateBalance = (holder: string) =>
    ledger.set(bitcoinChainOf(holder), holder, '', coins.settled(holder))

  const statusOf = (txid: string) => ({ confirmed: !!coins.transaction(txid)?.height })

  function describe({ txid, raw }: { txid: string; raw: string }) {
    const spent = coins.spentBy(txid).reduce((sum, { value }) => sum + value, 0)
    const paid = outputsOf(parse(raw)).reduce((sum, { amount }) => sum + Number(amount), 0)
    // Minted coins have no inputs, and so no fee.
    return { txid, fee: Math.max(0, spent - paid), status: statusOf(txid) }
  }

  const byAddress = takes({ params: { address } })
  const byTxid = takes({ params: { txid: address } })

  app.get('/chain/btc/address/:address', byAddress, ({ params: { address } }) => {
    // Pending transactions count on neither side. If outputs of 100,000 and 200,000 are spent by a
    // mined payment with 175,544 of change, 475,544 are funded and 300,000 spent. That payment is
    // in both lists, so the set counts it once.
    const isMined = (txid: string | null) => !!txid && statusOf(txid).confirmed
    const funded = coins.outputsOf(address).filter(({ txid }) => isMined(txid))
    const spent = funded.filter(({ spent_by }) => isMined(spent_by))
    const sum = (list: Output[]) => list.reduce((total, { value }) => total + value, 0)
    const txids = [...funded.map(({ txid }) => txid), ...spent.map(({ spent_by }) => spent_by)]
    return {
      address,
      chain_stats: {
        funded_txo_sum: sum(funded),
        spent_txo_sum: sum(spent),
        tx_count: new Set(txids).size,
      },
    }
  })

  // Leaves out outputs as soon as a pending transaction spends them, but lists unconfirmed ones
  // with their status.
  app.get('/chain/btc/address/:address/utxo', byAddress, ({ params: { address } }) =>
    coins
      .outputsOf(address)
      .filter(({ spent_by }) => !spent_by)
      .map(({ txid, vout, value }) => ({ txid, vout, status: statusOf(txid), value })),
  )

  app.post('/chain/btc/tx', { schema: { body: text(4_000_000) } }, async ({ body }, reply) => {
    reply.type('text/plain')
    try {
      return await submit(body)
    } catch (error) {
      if (!(error instanceof RefusedTransaction)) throw error
      const reason = JSON.stringify({ code: -26, message: error.message })
      return reply.code(400).send(`sendrawtransaction RPC error: ${reason}`)
    }
  })

  // Like public nodes, returns a status for unknown transactions, too.
  app.get('/chain/btc/tx/:txid/status', byTxid, ({ params: { txid } }) => statusOf(txid))

  for (const [path, answer] of [
    ['', describe],
    ['/hex', ({ raw }: { raw: string }) => raw],
  ] as const) {
    app.get(`/chain/btc/tx/:txid${path}`, byTxid, ({ params: { txid } }, reply) => {
      const found = coins.transaction(txid)
      if (!found) return reply.code(404).type('text/plain').send('Transaction not found')
      return answer(found)
    })
  }

  app.get('/chain/btc/v1/fees/recommended', () => FEES)
  app.get('/chain/ltc/v1/fees/recommended', () => LITECOIN_FEES)

  // Timers don't survive a restart. Without this, payments that were pending at the time would
  // never be confirmed.
  for (const { hash } of ledger.pending('BTC')) confirmSoon(hash)

  return {
    // Minted coins get the current height at once, so they count as confirmed without the usual
    // wait. The holder's address alone decides which chain is credited.
    give(_chain: string, holder: string, _token: string, units: bigint) {
      ledger.atomically(() => {
        coins.mint(holder, units, tip())
        updateBalance(holder)
      })
    },
    height: tip,
    close: next.stop,
  }
}
