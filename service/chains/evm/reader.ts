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

/** Contracts answer what they like, and every wallet that got some of a token shows its symbol. */
const MAX_SYMBOL_LENGTH = 64

/** Enough for any token; a contract makes its answers as long as its gas allows. */
const VIEW_GAS = numberToHex(300_000)

/** In one block: a worthless token can tell of thousands of transfers at no cost. */
const MAX_OF_STRANGERS = 200
/** In each of its transactions, however many there are: a swap has fewer. */
const SURELY_READ = 10

/** Balances that are asked for at a time, so that others get their answers meanwhile. */
const AT_ONCE = 8

const isZero = (address: string) => BigInt(address) === 0n

/** Reads out of a node what the ledger wants to know. */
export function chainReader(node: Anvil, ledger: Ledger, key: string) {
  const inTurn = concurrencyLimit(AT_ONCE)
  const listed = new Set(evmChains[key]?.tokens.map(({ address }) => address.toLowerCase()))

  /** What a contract answers; nothing when it refuses, or wants to say too much. */
  async function view(contract: string, data: Hex): Promise<Hex> {
    const { result } = await node.ask('eth_call', [{ to: contract, data, gas: VIEW_GAS }, 'latest'])
    return typeof result === 'string' ? (result as Hex) : '0x'
  }

  /** How much somebody holds of a token, or without one in coins. */
  async function unitsOf(holder: string, token = ''): Promise<bigint> {
    if (!token) return hexToBigInt(await node.call<Hex>('eth_getBalance', [holder, 'latest']))
    const args = [holder as Hex] as const
    const data = encodeFunctionData({ abi: erc20Abi, functionName: 'balanceOf', args })
    const answer = await view(token, data)
    return answer === '0x' ? 0n : hexToBigInt(slice(answer, 0, 32))
  }

  /** Knows a token already, or learns its symbol and decimals. */
  async function isToken(address: Hex): Promise<boolean> {
    if (ledger.token(key, address)) return true
    const [symbol, decimals] = await Promise.all(
      (['symbol', 'decimals'] as const).map((functionName) =>
        view(address, encodeFunctionData({ abi: erc20Abi, functionName })),
      ),
    )
    try {
      const [name] = decodeAbiParameters([{ type: 'string' }], symbol ?? '0x')
      const [places] = decodeAbiParameters([{ type: 'uint8' }], decimals ?? '0x')
      if (!isDecimals(places) || name.length > MAX_SYMBOL_LENGTH) return false
      ledger.learnToken(key, { address, symbol: name, decimals: places })
      return true
    } catch {
      return false // a contract with the same functions, such as a collection of pictures
    }
  }

  /** What a transaction means to do; the contract it names may be no token at all. */
  async function meantLegs(call: Call): Promise<Leg[]> {
    const legs = intendedLegs(call)
    const known = await Promise.all(legs.map(({ token }) => !token || isToken(token as Hex)))
    if (known.every(Boolean)) return legs
    return [{ from: call.from, to: call.to ?? '', token: '', units: call.value }]
  }

  async function tokenLegs(all: RpcLog[], mostOfStrangers: number): Promise<Leg[]> {
    const legs: Leg[] = []
    let ofStrangers = 0
    const logs = all.filter(
      ({ address }) => listed.has(address.toLowerCase()) || ofStrangers++ < mostOfStrangers,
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

  async function readTransaction(sent: SentTransaction, receipt: Receipt, mostOfStrangers: number) {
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
      return { ...paid, status: 'failed' as const, legs: await meantLegs(call), holders }
    }

    /** Coins that the called contract handed on or paid back. */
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
    const moved = [...paidOut, ...(await tokenLegs(receipt.logs, mostOfStrangers)), ...pieces]
    const coins = (await meantLegs(call)).filter(({ token }) => !token)
    // A call that moved something needs no row for the coin it did not take.
    const legs = [...coins.filter(({ units }) => units > 0n || !moved.length), ...moved]
    return { ...paid, status: 'confirmed' as const, legs, holders }
  }

  return {
    unitsOf,
    meantLegs,
    /** The transactions of a new block, and what everybody they touched holds now. */
    async readBlock({ number, transactions }: Block) {
      const receipts = await node.call<Receipt[]>('eth_getBlockReceipts', [number])
      const most = Math.max(SURELY_READ, Math.floor(MAX_OF_STRANGERS / transactions.length))
      const read = await Promise.all(
        transactions.map((sent, index) => readTransaction(sent, receipts[index] as Receipt, most)),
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
