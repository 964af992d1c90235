import {
  decodeAbiParameters,
  encodeFunctionData,
  erc20Abi,
  getAddress,
  type Hex,
  hexToBigInt,
  numberToHex,
  parseEventLogs,
  type RpcLog,
  slice,
} from 'viem'
import { concurrencyLimit } from '../../../src/platform/concurrencyLimit'
import { isPiece, pieceLegs } from '../../wallet/collectibles/pieces'
import { evmChains, isDecimals } from '../catalogue'
import type { HeldUnits, Ledger, Leg } from '../ledger'
import type { Anvil } from './anvil'
import { type Call, intendedLegs } from './transaction'

type SentTransaction = { hash: Hex; from: Hex; to: Hex | null; value: Hex; input: Hex }
export type Block = { number: Hex; timestamp: Hex; transactions: SentTransaction[] }
type Receipt = {
  status: Hex
  contractAddress: Hex | null
  gasUsed: Hex
  effectiveGasPrice: Hex
  logs: RpcLog[]
}
type Balances = Record<Hex, { balance?: Hex }>

/** Contracts can return any text, and every wallet that received such a token shows its symbol. */
const MAX_SYMBOL_LENGTH = 64

/** Enough for any real token. Also limits the length of the response. */
const VIEW_GAS = numberToHex(300_000)

/**
 * Limits the events per block from tokens we don't list: a spam token can emit thousands for free.
 */
const MAX_UNLISTED_EVENTS = 200
/** Read in every transaction, however many the block has. A swap has fewer. */
const MIN_UNLISTED_EVENTS = 10

/** Leaves connections to the node for other requests. */
const MAX_PARALLEL_READS = 8

const isZero = (address: string) => BigInt(address) === 0n

/** Reads transactions and balances from a node for the ledger. */
export function chainReader(node: Anvil, ledger: Ledger, key: string) {
  const inTurn = concurrencyLimit(MAX_PARALLEL_READS)
  const listed = new Set(evmChains[key]?.tokens.map(({ address }) => address.toLowerCase()))

  /** Returns a contract's response, or 0x if the call fails or needs too much gas. */
  async function callView(contract: string, data: Hex): Promise<Hex> {
    const { result } = await node.ask('eth_call', [{ to: contract, data, gas: VIEW_GAS }, 'latest'])
    return typeof result === 'string' ? (result as Hex) : '0x'
  }

  /** Returns a token balance, or the coin balance without `token`. */
  async function unitsOf(holder: string, token = ''): Promise<bigint> {
    if (!token) return hexToBigInt(await node.call<Hex>('eth_getBalance', [holder, 'latest']))
    const args = [holder as Hex] as const
    const data = encodeFunctionData({ abi: erc20Abi, functionName: 'balanceOf', args })
    const answer = await callView(token, data)
    return answer === '0x' ? 0n : hexToBigInt(slice(answer, 0, 32))
  }

  /** Returns whether a contract is a token. Saves the symbol and decimals of a new one. */
  async function isToken(address: Hex): Promise<boolean> {
    if (ledger.token(key, address)) return true
    const [symbol, decimals] = await Promise.all(
      (['symbol', 'decimals'] as const).map((functionName) =>
        callView(address, encodeFunctionData({ abi: erc20Abi, functionName })),
      ),
    )
    try {
      const [name] = decodeAbiParameters([{ type: 'string' }], symbol ?? '0x')
      const [places] = decodeAbiParameters([{ type: 'uint8' }], decimals ?? '0x')
      if (!isDecimals(places) || name.length > MAX_SYMBOL_LENGTH) return false
      ledger.learnToken(key, { address, symbol: name, decimals: places })
      return true
    } catch {
      return false // a contract with similar functions, such as an NFT collection
    }
  }

  /**
   * Returns the intended legs of a transaction. A call to a contract that isn't a token counts as a
   * coin transfer.
   */
  async function readIntendedLegs(call: Call): Promise<Leg[]> {
    const legs = intendedLegs(call)
    const known = await Promise.all(legs.map(({ token }) => !token || isToken(token as Hex)))
    if (known.every(Boolean)) return legs
    return [{ from: call.from, to: call.to ?? '', token: '', units: call.value }]
  }

  async function tokenLegs(all: RpcLog[], maxUnlisted: number): Promise<Leg[]> {
    const legs: Leg[] = []
    let unlistedCount = 0
    const logs = all.filter(
      ({ address }) => listed.has(address.toLowerCase()) || unlistedCount++ < maxUnlisted,
    )
    for (const { address, eventName, args } of parseEventLogs({ abi: erc20Abi, logs })) {
      const token = getAddress(address)
      if (!(await isToken(token))) continue
      const [from, to] =
        eventName === 'Transfer' ? [args.from, args.to] : [args.owner, args.spender]
      const approval = eventName === 'Approval'
      legs.push({ from: getAddress(from), to: getAddress(to), token, units: args.value, approval })
    }
    return legs
  }

  async function readTransaction(sent: SentTransaction, receipt: Receipt, maxUnlisted: number) {
    const { pre, post } = await node.call<{ pre: Balances; post: Balances }>(
      'debug_traceTransaction',
      [sent.hash, { tracer: 'prestateTracer', tracerConfig: { diffMode: true } }],
    )
    const holders = Object.keys({ ...pre, ...post }).filter((holder) => !isZero(holder)) as Hex[]
    const target = sent.to ?? receipt.contractAddress
    const value = hexToBigInt(sent.value)
    const call = {
      from: getAddress(sent.from),
      to: target && getAddress(target),
      value,
      data: sent.input,
    }
    const fee = hexToBigInt(receipt.gasUsed) * hexToBigInt(receipt.effectiveGasPrice)
    const paid = { hash: sent.hash, payer: call.from, fee }
    if (receipt.status !== '0x1') {
      return { ...paid, status: 'failed' as const, legs: await readIntendedLegs(call), holders }
    }

    /** Coins that the called contract forwarded or refunded. */
    const paidOut = holders.flatMap((holder): Leg[] => {
      const before = hexToBigInt(pre[holder]?.balance ?? '0x0')
      const after = hexToBigInt(post[holder]?.balance ?? pre[holder]?.balance ?? '0x0')
      const to = getAddress(holder)
      const units = after - before + (to === call.from ? fee + value : 0n)
      if (to === call.to || !call.to || units <= 0n) return []
      return [{ from: call.to, to, token: '', units }]
    })
    const pieces = pieceLegs(receipt.logs).map(({ symbol, ...leg }) => {
      ledger.learnToken(key, { address: leg.token, symbol, decimals: 0 })
      return leg
    })
    const moved = [...paidOut, ...(await tokenLegs(receipt.logs, maxUnlisted)), ...pieces]
    const coins = (await readIntendedLegs(call)).filter(({ token }) => !token)
    // A call that moved something else doesn't need a leg for 0 coins.
    const legs = [...coins.filter(({ units }) => units > 0n || !moved.length), ...moved]
    return { ...paid, status: 'confirmed' as const, legs, holders }
  }

  return {
    unitsOf,
    readIntendedLegs,
    /** Returns the transactions of a block, and the new balances of all addresses involved. */
    async readBlock({ number, transactions }: Block) {
      const receipts = await node.call<Receipt[]>('eth_getBlockReceipts', [number])
      const maxEvents = Math.max(
        MIN_UNLISTED_EVENTS,
        Math.floor(MAX_UNLISTED_EVENTS / transactions.length),
      )
      const read = await Promise.all(
        transactions.map((sent, index) =>
          readTransaction(sent, receipts[index] as Receipt, maxEvents),
        ),
      )
      const touched = new Map<string, { address: string; token: string }>()
      const touch = (address: string, token: string) =>
        touched.set(`${address} ${token}`, { address, token })
      for (const { holders, legs } of read) {
        for (const holder of holders) touch(getAddress(holder), '')
        for (const { from, to, token, approval } of legs) {
          if (!token || approval || isPiece(token)) continue
          for (const holder of [from, to]) if (!isZero(holder)) touch(holder, token)
        }
      }
      const held: HeldUnits[] = await Promise.all(
        [...touched.values()].map(({ address, token }) =>
          inTurn(async () => {
            return { chain: key, address, token, units: await unitsOf(address, token) }
          }),
        ),
      )
      return { transactions: read, held }
    },
  }
}
