import { keccak_256 } from '@noble/hashes/sha3.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { type Approval, type AssetAmount, approvalKey } from './assets'
import { type SimulationResult, sumByAsset } from './simulationResult'

/** A contract call or a payment. Addresses and data are hexadecimal strings with 0x. */
export type Call = { from: string; to?: string; data?: string; value?: bigint }

/**
 * Known methods with the meaning of each argument. A "number" is an amount of a token or the ID of
 * an NFT. "orders" are data for the receiving contract, which may then act for the sender.
 */
const METHODS = {
  'transfer(address,uint256)': 'pay to units',
  'transfer(address,uint256,uint256)': 'pay to tokenId units',
  'transferFrom(address,address,uint256)': 'pay from to number',
  'transferFrom(address,address,uint160,address)': 'pay from to units token',
  'transferAndCall(address,uint256)': 'pay to units',
  'transferAndCall(address,uint256,bytes)': 'pay to units orders',
  'send(address,uint256,bytes)': 'pay to units orders',
  'safeTransferFrom(address,address,uint256)': 'pay from to tokenId',
  'safeTransferFrom(address,address,uint256,bytes)': 'pay from to tokenId orders',
  'safeTransferFrom(address,address,uint256,uint256,bytes)': 'pay from to tokenId units orders',

  'approve(address,uint256)': 'allow to number',
  'approve(address,uint256,uint256)': 'allow to tokenId units',
  'approve(address,address,uint160,uint48)': 'allow token to units',
  'approveAndCall(address,uint256)': 'allow to units',
  'approveAndCall(address,uint256,bytes)': 'allow to units orders',
  'increaseAllowance(address,uint256)': 'allow to units',
  'increaseApproval(address,uint256)': 'allow to units',
  'permit(address,address,uint256,uint256,uint8,bytes32,bytes32)': 'allow from to units',
  'setApprovalForAll(address,bool)': 'allow to all',
}

export const signatureHash = (signature: string) => bytesToHex(keccak_256(utf8ToBytes(signature)))
const selectorOf = (signature: string) => signatureHash(signature).slice(0, 8)
const methods = new Map(Object.entries(METHODS).map(([name, does]) => [selectorOf(name), does]))
const names = new Map(
  Object.keys(METHODS).map((signature) => [selectorOf(signature), signature.split('(')[0]]),
)

/** Returns the name of the called method if it is known. */
export const methodName = (data: string): string | undefined =>
  names.get(data.slice(2, 10).toLowerCase())

// Arguments are hexadecimal strings without 0x. Missing digits count as zeros, as in contracts.
const word = (args: string, place: number) =>
  args.slice(64 * place, 64 * place + 64).padEnd(64, '0')
export const number = (args: string, place: number) => BigInt(`0x${word(args, place)}`)
const address = (args: string, place: number) => `0x${word(args, place).slice(24)}`
/** Returns the data at the offset that is stored in this place. */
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

/** A transfer or an approval. */
export type Move = AssetAmount & {
  action: string
  from: string
  to: string
  /** The contract that emitted the event. */
  by?: string
}

/**
 * Reads arguments by their meaning. `defaults` contains the default values, and `isNft` says whether a
 * "number" is the ID of an NFT.
 */
export function moveIn(
  description: string,
  args: string,
  defaults: { from: string; token?: string },
  isNft: boolean,
): Move {
  const [verb = '', ...parts] = description
    .replace('number', isNft ? 'tokenId' : 'units')
    .split(' ')
  const read = <Value>(part: string, as: (args: string, place: number) => Value) =>
    parts.includes(part) ? as(args, parts.indexOf(part)) : undefined
  const tokenId = read('tokenId', number)?.toString()
  return {
    action: verb,
    from: read('from', address) ?? defaults.from,
    to: read('to', address) ?? '',
    token: read('token', address) ?? defaults.token,
    tokenId: parts.includes('all') ? 'all' : tokenId,
    units: String(read('units', number) ?? (read('all', number) === 0n ? 0 : 1)),
  }
}

type Effects = SimulationResult & { approvals: Approval[] }

/**
 * Decodes what a call does to its sender. `isAll` is false if the call may do more than that.
 * `isCollection` says whether a contract manages NFTs.
 */
export function readCall(
  { from, to, data = '0x', value = 0n }: Call,
  isCollection: (contract: string) => boolean = () => false,
): Effects & { isAll: boolean } {
  if (value < 0n) throw new Error('交易数据无法识别')
  const wallet = from.toLowerCase()
  const receiver = to?.toLowerCase() ?? ''
  const coinMove = { action: 'pay', from: wallet, to: receiver, units: String(value) }
  const payment = effectsOn(value > 0n ? [coinMove] : [], wallet)
  const [selector, args] = [data.slice(2, 10), data.slice(10)].map((text) => text.toLowerCase())
  const description = methods.get(selector ?? '')
  // Some tokens check who signed the transaction, so even a new contract could take them.
  if (!description || !args || to === undefined) return { ...payment, isAll: !selector && !!to }

  const move = moveIn(description, args, { from: wallet, token: receiver }, isCollection(receiver))
  // A transfer from somebody else may fail, or may come from a contract that holds the user's
  // assets.
  if (move.from !== wallet) return { ...payment, isAll: false }
  const orders = description.split(' ').indexOf('orders') - 1
  return {
    ...effectsOn(value > 0n ? [coinMove, move] : [move], wallet),
    isAll: orders < 0 || !bytes(args, orders),
  }
}

export const NOBODY = `0x${'0'.repeat(40)}`

/** Sums up the gains, losses and approvals of a wallet. */
export function effectsOn(moves: Move[], wallet: string): Effects {
  const others = moves.filter(({ from, to }) => from !== to)
  const sent = others.filter(({ from, to }) => from === wallet && to !== NOBODY)
  const changes = others.flatMap(({ action, from, to, units, token, tokenId }) => {
    if (action !== 'pay' || ![from, to].includes(wallet)) return []
    return [{ units: from === wallet ? `-${units}` : units, token, tokenId }]
  })
  // The last report on an approval counts, but only of the same contract: another one could claim
  // that it has ended.
  const approvals = new Map<string, Approval>()
  for (const { action, to: spender, units, token, tokenId, by } of sent) {
    const approval = { units, token, tokenId, spender }
    if (action !== 'pay') approvals.set(`${by} ${approvalKey(approval)}`, approval)
  }
  const recipients = sent.filter(({ action, to }) => action === 'pay' && to).map(({ to }) => to)
  return {
    changes: sumByAsset(changes),
    approvals: [...approvals.values()],
    recipients: [...new Set(recipients)],
    risks: [],
  }
}
