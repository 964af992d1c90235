import { createHash } from 'node:crypto'
import { bytesToHex, hexToBytes } from '@noble/curves/utils.js'
import { Address, type Transaction } from '@scure/btc-signer'
import type { Service } from '../../context'
import { address, text } from '../../fields'
import { takes } from '../../requests'
import type { Ledger } from '../ledger'
import { nextBlock } from '../nextBlock'
import { addressOf, coinStore, type Output, parse } from './coins'
import { isSpendAllowed } from './signatures'

const CONFIRM_MS = 3000
const BLOCK_MS = 600_000
const FIRST_BLOCK_AT = Date.UTC(2024, 0, 1)
const FIRST_HEIGHT = 823_786
const DUST = 294n

/** Satoshis per virtual byte. */
const FEES = { fastestFee: 4, halfHourFee: 3, hourFee: 2, economyFee: 1, minimumFee: 1 }
const SISTER_FEES = {
  ltc: { fastestFee: 3, halfHourFee: 2, hourFee: 1, economyFee: 1, minimumFee: 1 },
  doge: { fastestFee: 2000, halfHourFee: 1500, hourFee: 1000, economyFee: 1000, minimumFee: 1000 },
}

const tip = () => FIRST_HEIGHT + Math.floor((Date.now() - FIRST_BLOCK_AT) / BLOCK_MS)

/** Taproot addresses are a wallet chain of their own, though they live on the same blocks. */
export const bitcoinChainOf = (address: string) => (address.startsWith('bc1p') ? 'BTC_TR' : 'BTC')

class RefusedTransaction extends Error {}

/** Bitcoin: outputs that only the right signature spends, behind the API explorers offer. */
export function bitcoin({ app, db }: Pick<Service, 'app' | 'db'>, ledger: Ledger) {
  const coins = coinStore(db)
  const next = nextBlock(CONFIRM_MS)

  function spentOutputs(transaction: Transaction): Output[] {
    const seen = new Set<string>()
    return Array.from({ length: transaction.inputsLength }, (_, index) => {
      const { txid = new Uint8Array(), index: vout = 0 } = transaction.getInput(index)
      const source = bytesToHex(txid)
      const output = coins.output(source, vout)
      if (!output) throw new RefusedTransaction('bad-txns-inputs-missingorspent')
      if (seen.has(`${source}:${vout}`)) throw new RefusedTransaction('bad-txns-inputs-duplicate')
      if (output.spent_by) {
        const isPending = coins.transaction(output.spent_by)?.height === 0
        throw new RefusedTransaction(
          isPending ? 'txn-mempool-conflict' : 'bad-txns-inputs-missingorspent',
        )
      }
      seen.add(`${source}:${vout}`)
      return output
    })
  }

  function check(transaction: Transaction, spent: Output[]) {
    const outputs = Array.from({ length: transaction.outputsLength }, (_, vout) =>
      transaction.getOutput(vout),
    )
    const { lockTime } = transaction
    if (lockTime && (lockTime < 500_000_000 ? lockTime > tip() : lockTime > Date.now() / 1000)) {
      throw new RefusedTransaction('non-final')
    }
    if (!spent.length || !outputs.length) throw new RefusedTransaction('bad-txns-vin-empty')
    for (const { amount = 0n, script } of outputs) {
      if (amount < DUST && script?.[0] !== 0x6a) throw new RefusedTransaction('dust')
    }
    const paid = outputs.reduce((sum, { amount = 0n }) => sum + amount, 0n)
    const fee = spent.reduce((sum, { value }) => sum + BigInt(value), 0n) - paid
    if (fee < 0n) throw new RefusedTransaction('bad-txns-in-belowout')
    if (fee < BigInt(transaction.vsize * FEES.minimumFee)) {
      throw new RefusedTransaction('min relay fee not met')
    }
    const locks = spent.map(({ script, value }) => ({
      script: hexToBytes(script),
      amount: BigInt(value),
    }))
    for (const index of locks.keys()) {
      let allowed = false
      try {
        allowed = isSpendAllowed(transaction, index, locks)
      } catch {
        // A key or signature that does not even parse.
      }
      if (!allowed) {
        throw new RefusedTransaction('mandatory-script-verify-flag-failed (Signature check failed)')
      }
    }
  }

  function submit(raw: string): string {
    let transaction: Transaction
    try {
      transaction = parse(raw)
    } catch {
      throw new RefusedTransaction('TX decode failed')
    }
    const { id } = transaction
    if (coins.transaction(id)) throw new RefusedTransaction('txn-already-in-mempool')
    const spent = spentOutputs(transaction)
    check(transaction, spent)

    const own = new Set(spent.map(({ address }) => address))
    const from = spent[0]?.address ?? ''
    ledger.atomically(() => {
      coins.add(raw, 0)
      for (const output of spent) coins.spend(output, id)
      const paid = Array.from({ length: transaction.outputsLength }, (_, vout) => {
        const { script = new Uint8Array(), amount = 0n } = transaction.getOutput(vout)
        return { from, to: addressOf(script), token: '', units: amount }
      })
      const toOthers = paid.filter(({ to }) => to && !own.has(to))
      const legs = toOthers.length ? toOthers : paid.slice(0, 1)
      ledger.save({ chain: 'BTC', hash: id, status: 'pending', height: 0, legs })
    })
    confirmSoon(id)
    return id
  }

  function confirmSoon(txid: string) {
    next.soon(() => {
      ledger.atomically(() => {
        coins.confirm(txid, tip())
        ledger.settle('BTC', txid, 'confirmed', tip())
        const made = parse(coins.transaction(txid)?.raw ?? '')
        const holders = coins.spentBy(txid).map(({ address }) => address)
        for (let vout = 0; vout < made.outputsLength; vout += 1) {
          holders.push(addressOf(made.getOutput(vout).script ?? new Uint8Array()))
        }
        for (const holder of new Set(holders)) if (holder) count(holder)
      })
    })
  }

  const count = (holder: string) =>
    ledger.set(bitcoinChainOf(holder), holder, '', coins.settled(holder))

  const blockHash = (height: number) =>
    createHash('sha256').update(`${ledger.seed} BTC ${height}`).digest('hex')

  function statusOf(txid: string) {
    const { height = 0, at = 0 } = coins.transaction(txid) ?? {}
    return height
      ? {
          confirmed: true,
          block_height: height,
          block_hash: blockHash(height),
          block_time: Math.floor(at / 1000),
        }
      : { confirmed: false }
  }

  const shownOutput = (script: Uint8Array, value: number) => ({
    scriptpubkey: bytesToHex(script),
    scriptpubkey_address: addressOf(script) || undefined,
    value,
  })

  function shown({ txid, raw }: { txid: string; raw: string }) {
    const transaction = parse(raw)
    const vin = Array.from({ length: transaction.inputsLength }, (_, position) => {
      const input = transaction.getInput(position)
      const [source, vout] = [bytesToHex(input.txid ?? new Uint8Array()), input.index ?? 0]
      const spent = coins.output(source, vout)
      return {
        txid: source,
        vout,
        prevout: spent ? shownOutput(hexToBytes(spent.script), spent.value) : null,
        scriptsig: bytesToHex(input.finalScriptSig ?? new Uint8Array()),
        witness: input.finalScriptWitness?.map(bytesToHex),
        is_coinbase: !spent,
        sequence: input.sequence,
      }
    })
    const vout = Array.from({ length: transaction.outputsLength }, (_, position) => {
      const { script = new Uint8Array(), amount = 0n } = transaction.getOutput(position)
      return shownOutput(script, Number(amount))
    })
    const total = (list: ({ value: number } | null)[]) =>
      list.reduce((sum, output) => sum + (output?.value ?? 0), 0)
    const isMinted = vin.some(({ is_coinbase }) => is_coinbase)
    return {
      txid,
      version: transaction.version,
      locktime: transaction.lockTime,
      vin,
      vout,
      size: raw.length / 2,
      weight: transaction.weight,
      fee: isMinted ? 0 : total(vin.map(({ prevout }) => prevout)) - total(vout),
      status: statusOf(txid),
    }
  }

  const isAddress = (text: string) => {
    try {
      Address().decode(text)
      return true
    } catch {
      return false
    }
  }

  const byAddress = takes({ params: { address } })
  const byTxid = takes({ params: { txid: address } })

  app.get('/chain/btc/address/:address', byAddress, ({ params: { address } }, reply) => {
    if (!isAddress(address)) return reply.code(400).send('Invalid Bitcoin address')
    const outputs = coins.outputsOf(address)
    const stats = (isCounted: (txid: string) => boolean) => {
      const funded = outputs.filter(({ txid }) => isCounted(txid))
      const spent = outputs.filter(({ spent_by }) => spent_by && isCounted(spent_by))
      const sum = (list: Output[]) => list.reduce((total, { value }) => total + value, 0)
      return {
        funded_txo_count: funded.length,
        funded_txo_sum: sum(funded),
        spent_txo_count: spent.length,
        spent_txo_sum: sum(spent),
        tx_count: new Set([
          ...funded.map(({ txid }) => txid),
          ...spent.map(({ spent_by }) => spent_by),
        ]).size,
      }
    }
    const isMined = (txid: string) => statusOf(txid).confirmed
    return {
      address,
      chain_stats: stats(isMined),
      mempool_stats: stats((txid) => !isMined(txid)),
    }
  })

  app.get('/chain/btc/address/:address/utxo', byAddress, ({ params: { address } }, reply) => {
    if (!isAddress(address)) return reply.code(400).send('Invalid Bitcoin address')
    return coins
      .outputsOf(address)
      .filter(({ spent_by }) => !spent_by)
      .map(({ txid, vout, value }) => ({ txid, vout, status: statusOf(txid), value }))
  })

  app.get('/chain/btc/address/:address/txs', byAddress, ({ params: { address } }, reply) => {
    if (!isAddress(address)) return reply.code(400).send('Invalid Bitcoin address')
    const txids = coins
      .outputsOf(address)
      .flatMap(({ txid, spent_by }) => (spent_by ? [txid, spent_by] : [txid]))
    return [...new Set(txids)]
      .flatMap((txid) => coins.transaction(txid) ?? [])
      .sort((a, b) => b.at - a.at)
      .map(shown)
  })

  app.post('/chain/btc/tx', { schema: { body: text(4_000_000) } }, ({ body }, reply) => {
    reply.type('text/plain')
    try {
      return submit(body)
    } catch (error) {
      if (!(error instanceof RefusedTransaction)) throw error
      const reason = JSON.stringify({ code: -26, message: error.message })
      return reply.code(400).send(`sendrawtransaction RPC error: ${reason}`)
    }
  })

  // Public nodes answer this for transactions they have never seen, too.
  app.get('/chain/btc/tx/:txid/status', byTxid, ({ params: { txid } }) => statusOf(txid))

  for (const [path, answer] of [
    ['', shown],
    ['/hex', ({ raw }: { raw: string }) => raw],
  ] as const) {
    app.get(`/chain/btc/tx/:txid${path}`, byTxid, ({ params: { txid } }, reply) => {
      const found = coins.transaction(txid)
      if (!found) return reply.code(404).type('text/plain').send('Transaction not found')
      return answer(found)
    })
  }

  app.get('/chain/btc/blocks/tip/height', () => String(tip()))
  app.get('/chain/btc/blocks/tip/hash', () => blockHash(tip()))
  app.get('/chain/btc/fee-estimates', () => ({
    1: FEES.fastestFee,
    3: FEES.halfHourFee,
    6: FEES.hourFee,
    144: FEES.economyFee,
  }))
  for (const [chain, fees] of Object.entries({ btc: FEES, ...SISTER_FEES })) {
    app.get(`/chain/${chain}/v1/fees/recommended`, () => fees)
    app.get(`/chain/${chain}/api/v1/fees/recommended`, () => fees)
  }

  for (const { hash } of ledger.pending('BTC')) confirmSoon(hash)

  return {
    isAddress: (text: string, chain: string) => isAddress(text) && bitcoinChainOf(text) === chain,
    give(_chain: string, holder: string, _token: string, units: bigint) {
      ledger.atomically(() => {
        coins.mint(holder, units, tip())
        count(holder)
      })
    },
    height: tip,
    close: next.stop,
  }
}
