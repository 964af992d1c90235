import { keccak_256 } from '@noble/hashes/sha3.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { type Foreseen, summed } from './foreseen'
import { type Right, rightKey, type Sum } from './things'

/** A call of a contract, or a payment. Addresses and data are hexadecimal text with 0x in front. */
export type Call = { from: string; to?: string; data?: string; value?: bigint }

/** What an order gives, and what it asks for and for whom. */
const OFFERED = '(uint8,address,uint256,uint256,uint256)'
const WANTED = '(uint8,address,uint256,uint256,uint256,address)'

/**
 * What methods do, and what each of their arguments is for. A "number" is an amount of a token, or one
 * piece of a collection, and "orders" are for the contract that gets it: it may do anything for whoever pays.
 */
const METHODS = {
  'transfer(address,uint256)': 'pay to units',
  'transfer(address,uint256,uint256)': 'pay to piece units',
  'transferFrom(address,address,uint256)': 'pay from to number',
  'transferFrom(address,address,uint160,address)': 'pay from to units token',
  'transferAndCall(address,uint256)': 'pay to units',
  'transferAndCall(address,uint256,bytes)': 'pay to units orders',
  'send(address,uint256,bytes)': 'pay to units orders',
  'safeTransferFrom(address,address,uint256)': 'pay from to piece',
  'safeTransferFrom(address,address,uint256,bytes)': 'pay from to piece orders',
  'safeTransferFrom(address,address,uint256,uint256,bytes)': 'pay from to piece units orders',

  'approve(address,uint256)': 'allow to number',
  'approve(address,uint256,uint256)': 'allow to piece units',
  'approve(address,address,uint160,uint48)': 'allow token to units',
  'approveAndCall(address,uint256)': 'allow to units',
  'approveAndCall(address,uint256,bytes)': 'allow to units orders',
  'increaseAllowance(address,uint256)': 'allow to units',
  'increaseApproval(address,uint256)': 'allow to units',
  'permit(address,address,uint256,uint256,uint8,bytes32,bytes32)': 'allow from to units',
  'setApprovalForAll(address,bool)': 'allow to all',

  'approveDelegation(address,uint256)': 'allow to units',
  'offerPunkForSaleToAddress(uint256,uint256,address)': 'allow piece price to',

  'allow(address,bool)': 'empower to all',
  'approvePositionManager(address,bool)': 'empower to all',
  'authorizeOperator(address)': 'empower to',
  'give(uint256,address)': 'empower piece to',
  'grantPermission(uint128,bytes32,address)': 'empower account role to',
  'grantRole(bytes32,address)': 'empower role to',
  'hope(address)': 'empower to',
  'registerAllowedOrderSigner(address,bool)': 'empower to all',
  'setAccountOperator(address,address,bool)': 'empower by to all',
  'setAuthorization(address,bool)': 'empower to all',
  'setOperator(address,bool)': 'empower to all',
  'setOwner(address)': 'empower to',
  'setOwner(bytes32,address)': 'empower node to',
  'setRelayerApproval(address,address,bool)': 'empower by to all',
  'transferOwnership(address)': 'empower to',

  // Orders at an exchange, as good as signed: whoever meets them gets what the exchange may take.
  'offerPunkForSale(uint256,uint256)': 'empower',
  'preSign(bytes32)': 'empower',
  'setPreSignature(bytes,bool)': 'empower order all',
  [`validate(((address,address,${OFFERED}[],${WANTED}[],uint8,uint256,uint256,bytes32,uint256,bytes32,uint256),bytes)[])`]:
    'empower',
  // The same for whatever an account that is a contract is going to do.
  'approveHash(bytes32)': 'empower',
}

/** Calls that bring others along: for an address beside each, else for the contract that is called. */
const BUNDLES = [
  'multicall(bytes[])',
  'multicall(uint256,bytes[])',
  'multicall(bytes32,bytes[])',
  'aggregate((address,bytes)[])',
  'blockAndAggregate((address,bytes)[])',
  'tryAggregate(bool,(address,bytes)[])',
  'tryBlockAndAggregate(bool,(address,bytes)[])',
  'aggregate3((address,bool,bytes)[])',
  'aggregate3Value((address,bool,uint256,bytes)[])',
  // Of accounts that are contracts.
  'execTransaction(address,uint256,bytes,uint8,uint256,uint256,uint256,address,address,bytes)',
  'execute(address,bytes)',
  'execute(address,uint256,bytes)',
  'execute(address,uint256,bytes,uint8)',
  'execute(bytes32,bytes)',
  'executeBatch((address,uint256,bytes)[])',
  'executeBatch(address[],bytes[])',
  'executeBatch(address[],uint256[],bytes[])',
]

/**
 * Ways onto other chains, where the wallet has the same address: which argument is a call that is made there
 * in its name.
 */
const ONWARD = {
  'depositTransaction(address,uint256,uint64,bool,bytes)': 4,
  'depositTransaction(uint256,uint256,address,uint256,uint64,bool,bytes)': 6,
  'requestL2Transaction(address,uint256,bytes,uint256,uint256,bytes[],address)': 2,
  'requestL2TransactionDirect((uint256,uint256,address,uint256,bytes,uint256,uint256,bytes[],address))': 4,
  'sendTransaction(address,uint256,uint256,bytes)': 3,
}

export const signatureHash = (signature: string) => bytesToHex(keccak_256(utf8ToBytes(signature)))
const selectorOf = (signature: string) => signatureHash(signature).slice(0, 8)
const methods = new Map(Object.entries(METHODS).map(([name, does]) => [selectorOf(name), does]))
const bundles = new Map(BUNDLES.map((signature) => [selectorOf(signature), signature]))
const onward = new Map(
  Object.entries(ONWARD).map(([name, place]) => [
    selectorOf(name),
    (args: string) => bytes(name.includes('((') ? part(args, 0) : args, place),
  ]),
)
const names = new Map(
  [...Object.keys(METHODS), ...bundles.values(), ...Object.keys(ONWARD)].map((signature) => [
    selectorOf(signature),
    signature.split('(')[0],
  ]),
)

/** What the method that some call data name is called. */
export const methodName = (data: string): string | undefined =>
  names.get(data.slice(2, 10).toLowerCase())

// Arguments are hexadecimal text without 0x. Contracts fill up what is too short, and so does this.
const word = (args: string, place: number) =>
  args.slice(64 * place, 64 * place + 64).padEnd(64, '0')
export const number = (args: string, place: number) => BigInt(`0x${word(args, place)}`)
const address = (args: string, place: number) => `0x${word(args, place).slice(24)}`
/** What stands where an offset leads to. */
export const part = (args: string, place: number) => args.slice(2 * Number(number(args, place)))
const bytes = (args: string, place: number) => {
  const found = part(args, place)
  return found.slice(64, 64 + 2 * Number(number(found, 0)))
}
export function list<Item>(
  args: string,
  place: number,
  read: (items: string, place: number) => Item,
): Item[] {
  const found = part(args, place)
  const items = found.slice(64)
  const length = Math.min(Number(number(found, 0)), Math.floor(items.length / 64))
  return Array.from({ length }, (_, index) => read(items, index))
}

function callsIn(signature: string, args: string): { to?: string; data: string }[] {
  const types = signature.slice(signature.indexOf('(') + 1, -1).split(/,(?![^(]*\))/)
  const tuples = types.findIndex((type) => type.startsWith('('))
  if (tuples >= 0) {
    const data = types[tuples]?.slice(1, -3).split(',').indexOf('bytes') ?? -1
    return list(args, tuples, part).map((tuple) => ({
      to: address(tuple, 0),
      data: bytes(tuple, data),
    }))
  }
  const data = types.indexOf('bytes')
  if (data >= 0) return [{ to: address(args, 0), data: bytes(args, data) }]
  const receivers = types[0] === 'address[]' ? list(args, 0, address) : []
  return list(args, types.indexOf('bytes[]'), bytes).map((data, place) => ({
    to: receivers[place],
    data,
  }))
}

/** Something that goes from one to another, or that another may take. */
export type Move = Sum & {
  does: string
  from: string
  to: string
  /** The contract that reports it. */
  by?: string
}

/**
 * Reads arguments by what each is for. `usual` stands for what they do not name; `isPiece` tells what
 * a "number" is.
 */
export function moveIn(
  does: string,
  args: string,
  usual: { from: string; token?: string },
  isPiece: boolean,
): Move {
  const [verb = '', ...parts] = does.replace('number', isPiece ? 'piece' : 'units').split(' ')
  const read = <Value>(part: string, as: (args: string, place: number) => Value) =>
    parts.includes(part) ? as(args, parts.indexOf(part)) : undefined
  const piece = read('piece', number)?.toString()
  return {
    does: verb,
    from: read('from', address) ?? usual.from,
    to: read('to', address) ?? (verb === 'empower' ? (usual.token ?? '') : ''),
    token: read('token', address) ?? usual.token,
    piece: parts.includes('all') ? 'all' : piece,
    units: String(read('units', number) ?? (read('all', number) === 0n ? 0 : 1)),
  }
}

/** A site could pack calls into calls without end. */
const MOST_CALLS = 1000

/**
 * What a call says by itself that it does to the wallet it comes from, however deep inside of it.
 * `isAll` when nothing else can come of it. `isCollection` tells whether a contract keeps pieces.
 */
export function readCall(
  { from, to, data = '0x', value = 0n }: Call,
  isCollection: (contract: string) => boolean = () => false,
): Required<Foreseen> & { isAll: boolean } {
  if (value < 0n) throw new Error('交易数据无法识别')
  const wallet = from.toLowerCase()
  const receiver = to?.toLowerCase() ?? ''
  const moves: Move[] = []
  // Some tokens go by who signs, so even a new contract could take them.
  let isAll = to !== undefined
  let calls = 0

  function read(caller: string, contract: string, call: string): void {
    const [selector, args] = [call.slice(0, 8), call.slice(8)]
    const bundle = bundles.get(selector)
    const does = methods.get(selector)
    calls += 1
    if (onward.get(selector)?.(args))
      moves.push(moveIn('empower', '', { from: caller, token: contract }, false))
    if (calls > MOST_CALLS || (!bundle && !does)) isAll = false
    else if (does) {
      moves.push(moveIn(does, args, { from: caller, token: contract }, isCollection(contract)))
      const orders = does.split(' ').indexOf('orders') - 1
      if (orders >= 0 && bytes(args, orders)) isAll = false
    } else if (bundle) {
      for (const { to, data } of callsIn(bundle, args)) {
        // Whoever passes a call on makes it in its own name, and with what it keeps for others.
        if (to) isAll = false
        read(to ? contract : caller, to ?? contract, data)
      }
    }
  }
  if (value > 0n) moves.push({ does: 'pay', from: wallet, to: receiver, units: String(value) })
  if (to !== undefined && data.length > 2) read(wallet, receiver, data.slice(2).toLowerCase())
  // What others are said to give is a mere promise, or comes from where the wallet keeps something.
  const own = moves.filter((move) => move.from === wallet)
  const isOwn = own.length === moves.length
  return { ...foreseenFrom(own, wallet), isAll: isAll && isOwn }
}

export const NOBODY = `0x${'0'.repeat(40)}`

/** What a wallet loses and gains by all of these, and what it lets others do. */
export function foreseenFrom(moves: Move[], wallet: string): Required<Foreseen> {
  const others = moves.filter(({ from, to }) => from !== to)
  const given = others.filter(({ from, to }) => from === wallet && to !== NOBODY)
  const changes = others.flatMap(({ does, from, to, units, token, piece }) => {
    if (does !== 'pay' || ![from, to].includes(wallet)) return []
    return [{ units: from === wallet ? `-${units}` : units, token, piece }]
  })
  // Of several reports on a right the last one counts, but nobody takes back what another reports. What a
  // call itself says adds up: between its parts, whoever has the right can use it.
  const rights = new Map<string, Right>()
  for (const { does, to: spender, units, token, piece, by } of given) {
    const right = { units, token, piece: does === 'empower' ? 'control' : piece, spender }
    if (does === 'pay') continue
    const key = `${by} ${rightKey(right)}`
    const earlier = by ? 0n : BigInt(rights.get(key)?.units ?? 0)
    rights.set(key, { ...right, units: String(earlier + BigInt(units)) })
  }
  const recipients = given.filter(({ does, to }) => does === 'pay' && to).map(({ to }) => to)
  return {
    changes: summed(changes),
    rights: [...rights.values()].filter(({ units }) => units !== '0'),
    recipients: [...new Set(recipients)],
    risks: [],
  }
}
