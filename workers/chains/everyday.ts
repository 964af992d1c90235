import {
  type AbiParameter,
  decodeAbiParameters,
  encodeAbiParameters,
  type Hex,
  parseAbi,
  toFunctionSelector,
} from 'viem'
import type { Call } from './readCall'
import type { Sum } from './things'

/**
 * What people do every day with contracts, by the names that honest ones have for it. An "amount" of something
 * has to come or go, one that is "paid" has to go, and "what" can be a piece, too. A "token" has to be one that
 * moves, and all other addresses the wallet's own. What can pay somebody by a number or at another place than
 * its own stays out.
 */
const EVERYDAY = parseAbi([
  // Put in, stake, lend, repay.
  'function create_lock(uint256 paid, uint256 end)',
  'function deposit(uint256 what)',
  'function deposit(uint256 paid, address to)',
  'function deposit(uint256 pool, uint256 paid)',
  'function deposit(uint256 pool, uint256 paid, address to)',
  'function deposit(address token, uint256 paid, address to, uint16 site)',
  'function enterStaking(uint256 paid)',
  'function increase_amount(uint256 paid)',
  'function increase_unlock_time(uint256 end)',
  'function repay(address token, uint256 paid, uint256 rate, address to)',
  'function repayBorrow(uint256 paid)',
  'function stake()',
  'function stake(uint256 what)',
  'function stake(uint256[] what)',
  'function submit(address nobody)',
  'function supply(address token, uint256 paid)',
  'function supply(address token, uint256 paid, address to, uint16 site)',
  'function wrap(uint256 paid)',

  // Take out.
  'function claimWithdrawal(uint256 what)',
  'function exit()',
  'function leave(uint256 amount)',
  'function leaveStaking(uint256 amount)',
  'function redeem(uint256 amount)',
  'function redeem(uint256 amount, address to, address from)',
  'function redeemUnderlying(uint256 amount)',
  'function requestWithdrawals(uint256[] amount, address to)',
  'function unstake()',
  'function unstake(uint256 what)',
  'function unstake(uint256[] what)',
  'function unwrap(uint256 amount)',
  'function withdraw()',
  'function withdraw(uint256 what)',
  'function withdraw(uint256[] what)',
  'function withdraw(uint256 pool, uint256 amount)',
  'function withdraw(uint256 amount, address to, address from)',
  'function withdraw(address token, uint256 amount, address to)',
  'function withdrawAndHarvest(uint256 pool, uint256 amount, address to)',

  // Collect.
  'function claim()',
  'function claim(address to, uint256 amount, bytes32[] proof)',
  'function claim(uint256 amount, bytes32[] proof)',
  'function claim(uint256 place, address to, uint256 amount, bytes32[] proof)',
  'function claim(address[] to, address[] token, uint256[] total, bytes32[][] proof)',
  'function claim(address to)',
  'function claim_rewards()',
  'function claimReward()',
  'function claimRewards()',
  'function getReward()',
  'function harvest()',
  'function harvest(uint256 pool, address to)',

  // Make pieces, also for who stands on a list.
  'function claim(address to, uint256 what, address token, uint256 price, (bytes32[] proof, uint256 most, uint256 price, address token) list, bytes data)',
  'function mint(uint256 what)',
  'function mint(uint256 what, address to)',
  'function mint(address to, uint256 what)',
  'function mint(uint256 what, bytes32[] proof)',
  'function mint(uint256 what, bytes proof)',
  'function mint(address to, uint256 what, bytes32[] proof)',
  'function publicMint(uint256 what)',

  // Vote, renew a name, send coins to oneself on another chain.
  'function bridgeETH(uint32 gas, bytes data)',
  'function castVote(uint256 proposal, uint8 support)',
  'function castVoteWithReason(uint256 proposal, uint8 support, string reason)',
  'function delegate(address to)',
  'function depositETH(uint32 gas, bytes data)',
  'function renew(string name, uint256 duration)',
])

const everyday = new Map(EVERYDAY.map((method) => [toFunctionSelector(method), method.inputs]))

type Named = { name?: string; type: string; value: unknown }

/** Each single value with its type and what it is called. */
function valuesIn(parameter: AbiParameter, value: unknown): Named[] {
  const { name, type } = parameter
  if (type.endsWith('[]')) {
    const entry = { ...parameter, type: type.slice(0, -2) }
    return (value as unknown[]).flatMap((one) => valuesIn(entry, one))
  }
  if (!('components' in parameter)) return [{ name, type, value }]
  return parameter.components.flatMap((part) => valuesIn(part, Object(value)[part.name ?? '']))
}

/** Null for all other calls, and for those that bring more than their arguments. */
function argumentsOf(data: string): Named[] | null {
  const inputs = everyday.get(data.slice(0, 10) as Hex)
  const words = `0x${data.slice(10)}` as const
  if (!inputs) return null
  if (inputs.length === 0) return words === '0x' ? [] : null
  try {
    const values: readonly unknown[] = decodeAbiParameters(inputs, words)
    if (encodeAbiParameters(inputs, values as never) !== words) return null
    return inputs.flatMap((input, place) => valuesIn(input, values[place]))
  } catch {
    return null
  }
}

/** So small a part may be kept as a fee. */
const FEE = 50n
/** Whoever names more means all. */
const ALL = 2n ** 128n - 1n
const COINS = [`0x${'0'.repeat(40)}`, `0x${'e'.repeat(40)}`]

/** Whether a call is an everyday one, names nobody else, and moves what it names and no other piece. */
export function isEveryday({ from, data = '' }: Call, changes: Sum[]): boolean {
  const values = argumentsOf(data.toLowerCase())
  if (!values) return false
  const pieces = changes.filter(({ piece }) => piece)
  const given = pieces.filter(({ units }) => units.startsWith('-'))

  const isMoved = ({ name, value }: Named) => {
    const number = BigInt(String(value))
    const isNear = ({ piece, units }: Sum) => {
      const missing = number - BigInt(units.replace('-', ''))
      const isMeant = !piece && (name !== 'paid' || units.startsWith('-'))
      return isMeant && (missing < 0n ? -missing : missing) * FEE <= number
    }
    const isPiece =
      name === 'what' &&
      (pieces.some(({ piece }) => piece === String(number)) ||
        BigInt(pieces.length - given.length) === number)
    return number === 0n || isPiece || (number >= ALL ? changes.length > 0 : changes.some(isNear))
  }
  const isOwn = ({ name, value }: Named) => {
    const address = String(value).toLowerCase()
    if (name === 'nobody') return BigInt(address) === 0n
    if (name !== 'token') return address === from.toLowerCase()
    return changes.some(({ token = '' }) => token === (COINS.includes(address) ? '' : address))
  }
  const isNamed = ({ piece }: Sum) =>
    values.some(({ name, value }) => name === 'what' && String(value) === piece)
  return (
    values.filter(({ name = '' }) => ['amount', 'paid', 'what'].includes(name)).every(isMoved) &&
    values.filter(({ type }) => type === 'address').every(isOwn) &&
    given.every(isNamed)
  )
}
