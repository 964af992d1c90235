import { type AbiParameter, type Hex, parseAbi, toFunctionSelector } from 'viem'
import { spenderName } from '../../src/wallet/config/knownSpenders'
import { type AssetAmount, COINS } from './assets'
import { decodeExactly, withoutReferral } from './callArguments'
import type { Call } from './readCall'

/**
 * The allowlist of contract methods: everyday ones, by the names that honest contracts use. The name of an argument says how it
 * is checked:
 *
 * - "amount" has to match a change, "paid" a loss, and "what" a change or the ID of a moved NFT
 * - "made" is the number of new NFTs, or an amount of a token that the user pays for
 * - "token" is the address of a token that moves
 * - "pool" is a small number, because a larger one could be somebody's account
 * - "known" is the address of a known contract
 * - names that begin with "any" are not checked
 * - all other addresses have to be the user's own, and "optional" ones may also be zero
 *
 * Methods that name the beneficiary by a number don't belong here. Neither do those that give the wallet a name,
 * because payments to that name go to its owner.
 */
const SAFE_METHODS = parseAbi([
  // Deposit, stake, lend, repay.
  'function create_lock(uint256 paid, uint256 end)',
  'function deposit()',
  'function deposit(address to)',
  'function deposit(uint256 what)',
  'function deposit(uint256 paid, address to)',
  'function deposit(uint256 pool, uint256 paid)',
  'function deposit(uint256 pool, uint256 paid, address to)',
  'function deposit(uint256 pool, uint256 paid, bool stakes)',
  'function deposit(address token, uint256 paid, address to, uint16 site)',
  'function depositETH(address known, address to, uint16 site)',
  'function depositIntoStrategy(address anyStrategy, address token, uint256 paid)',
  'function enterStaking(uint256 paid)',
  'function increase_amount(uint256 paid)',
  'function repay(address token, uint256 paid, uint256 rate, address to)',
  'function repayBorrow(uint256 paid)',
  'function repayETH(address known, uint256 paid, address to)',
  'function repayETH(address known, uint256 paid, uint256 rate, address to)',
  'function repayWithATokens(address anyToken, uint256 paid, uint256 rate)',
  'function stake()',
  'function stake(uint256 what)',
  'function stake(uint256[] what)',
  'function stake(address to, uint256 paid)',
  'function submit(address optional)',
  'function supply(address token, uint256 paid)',
  'function supply(address token, uint256 paid, address to, uint16 site)',
  'function supplyWithPermit(address token, uint256 paid, address to, uint16 site, uint256 deadline, uint8 v, bytes32 r, bytes32 s)',
  'function wrap(uint256 paid)',

  // Withdraw.
  'function cooldown()',
  'function cooldownAssets(uint256 worth)',
  'function cooldownShares(uint256 amount)',
  'function claimWithdrawal(uint256 what)',
  'function claimWithdrawals(uint256[] what, uint256[] places)',
  'function exit()',
  'function leave(uint256 amount)',
  'function leaveStaking(uint256 amount)',
  'function redeem(uint256 amount)',
  'function redeem(address to, uint256 amount)',
  'function redeem(uint256 amount, address to, address from)',
  'function redeemUnderlying(uint256 amount)',
  'function requestWithdrawals(uint256[] amount, address optional)',
  'function requestWithdrawalsWithPermit(uint256[] amount, address optional, (uint256 anyAmount, uint256 deadline, uint8 v, bytes32 r, bytes32 s) permit)',
  'function unstake()',
  'function unstake(address to)',
  'function unstake(uint256 what)',
  'function unstake(uint256[] what)',
  'function unwrap(uint256 amount)',
  'function withdraw()',
  'function withdraw(uint256 what)',
  'function withdraw(uint256[] what)',
  'function withdraw(uint256 pool, uint256 amount)',
  'function withdraw(uint256 amount, address to, address from)',
  'function withdraw(address token, uint256 amount, address to)',
  'function withdrawAll()',
  'function withdrawETH(address known, uint256 amount, address to)',
  'function withdrawAndUnwrap(uint256 amount, bool collects)',
  'function withdrawAndHarvest(uint256 pool, uint256 amount, address to)',

  // Claim rewards.
  'function claim()',
  'function claimAll()',
  'function claim(address to, uint256 amount, bytes32[] proof)',
  'function claim(uint256 amount, bytes32[] proof)',
  'function claim(bytes32[] proof, uint256 amount)',
  'function claim(uint256 place, address to, uint256 amount, bytes32[] proof)',
  'function claim(address[] to, address[] token, uint256[] total, bytes32[][] proof)',
  'function claim(address to)',
  'function claim_rewards()',
  'function claimAllRewards(address[] anybody, address to)',
  'function claimReward()',
  'function claimRewards()',
  'function claimFees()',
  'function claimRewards(address to, uint256 amount)',
  'function claimTokens()',
  'function collect((uint256 position, address to, uint128 any, uint128 anyOther) fees)',
  'function getReward()',
  'function getReward(address to)',
  'function getReward(address to, bool more)',
  'function harvest()',
  'function harvest(uint256 pool, address to)',

  // Mint NFTs, also from an allowlist.
  'function claim(address to, uint256 made, address token, uint256 price, (bytes32[] proof, uint256 most, uint256 price, address token) list, bytes data)',
  'function claim(address to, uint256 kind, uint256 made, address token, uint256 price, (bytes32[] proof, uint256 most, uint256 price, address token) list, bytes data)',
  'function allowlistMint(uint256 made, bytes32[] proof)',
  'function claim(uint256 campaign, address anybody, uint256 number, uint256 power, address to, bytes proof)',
  'function mint()',
  'function mint(address to)',
  'function mint(uint256 made)',
  'function mint(uint256 made, address to)',
  'function mint(address to, uint256 made)',
  'function mint(uint256 made, bytes32[] proof)',
  'function mint(uint256 made, bytes proof)',
  'function mint(address to, uint256 made, bytes32[] proof)',
  'function mint(address anybody, uint256 sale, uint32 place, bytes32[] proof, address to)',
  'function mintAllowList(address anybody, address anybody, address optional, uint256 made, (uint256 price, uint256 most, uint256 start, uint256 end, uint256 stage, uint256 supply, uint256 fee, bool isFixed) list, bytes32[] proof)',
  'function mintPublic(address anybody, address anybody, address optional, uint256 made)',
  'function presaleMint(uint256 made, bytes32[] proof)',
  'function publicMint(uint256 made)',
  'function safeMint(address to)',
  'function whitelistMint(uint256 made, bytes32[] proof)',

  // Cancel approvals and orders.
  'function cancel((address, address, (uint8, address, uint256, uint256, uint256)[], (uint8, address, uint256, uint256, uint256, address)[], uint8, uint256, uint256, bytes32, uint256, bytes32, uint256)[] anybody)',
  'function decreaseAllowance(address anybody, uint256 less)',
  'function incrementCounter()',
  'function lockdown((address, address)[] anybody)',

  // Vote, check in, renew a name, bridge coins to the user's own address.
  'function bridgeETH(uint32 gas, bytes data)',
  'function bridgeETHTo(address to, uint32 gas, bytes data)',
  'function castVote(uint256 proposal, uint8 support)',
  'function castVoteWithReason(uint256 proposal, uint8 support, string reason)',
  'function checkIn()',
  'function delegate(address to)',
  'function depositEth()',
  'function depositETH(uint32 gas, bytes data)',
  'function renew(string name, uint256 duration)',
])

const safeMethods = new Map(
  SAFE_METHODS.map((method) => [toFunctionSelector(method), method.inputs]),
)

type NamedValue = { name?: string; type: string; value: unknown }

/** Flattens lists and structs into single values. */
function valuesIn(parameter: AbiParameter, value: unknown): NamedValue[] {
  const { name, type } = parameter
  if (type.endsWith('[]')) {
    const entry = { ...parameter, type: type.slice(0, -2) }
    return (value as unknown[]).flatMap((item) => valuesIn(entry, item))
  }
  if (!('components' in parameter)) return [{ name, type, value }]
  return parameter.components.flatMap((part) => valuesIn(part, Object(value)[part.name ?? '']))
}

/** Returns null for other methods and for unusual encodings. */
function argumentsOf(data: string): NamedValue[] | null {
  const inputs = safeMethods.get(data.slice(0, 10) as Hex)
  const values = inputs && decodeExactly(inputs, `0x${data.slice(10)}`)
  return values ? inputs.flatMap((input, index) => valuesIn(input, values[index])) : null
}

/** The contract may keep the amount divided by this as a fee. */
const FEE_DIVISOR = 50n
const ALL = 2n ** 256n - 1n
const MAX_POOLS = 1000n
const MIN_ADDRESS = 2n ** 100n
const MIN_HASH = 2n ** 160n

const BUNDLE = parseAbi(['function multicall(bytes[] calls)'])[0]

/** Returns null for calls that contain no others. */
function callsIn(data: string): string[] | null {
  if (!data.startsWith(toFunctionSelector(BUNDLE))) return null
  const [calls] = decodeExactly(BUNDLE.inputs, `0x${data.slice(10)}`) ?? []
  return calls ? (calls as string[]) : null
}

const isAmount = ({ name = '' }: NamedValue) => ['amount', 'paid', 'what', 'made'].includes(name)

/**
 * Whether a call uses a method of the allowlist, names no other beneficiary, and moves exactly the named
 * amounts and NFTs.
 */
export function isSafeCall({ from, data = '' }: Call, changes: AssetAmount[]): boolean {
  const callData = withoutReferral(data.toLowerCase())
  const calls = callsIn(callData)
  // In a bundle, nobody can tell which call causes which change.
  const isUnambiguous = (value: NamedValue) =>
    !isAmount(value) && (value.type !== 'address' || BigInt(String(value.value)) === BigInt(from))
  if (calls && !calls.every((call) => argumentsOf(call)?.every(isUnambiguous))) return false
  const values = calls ? calls.flatMap((call) => argumentsOf(call) ?? []) : argumentsOf(callData)
  if (!values) return false
  const nfts = changes.filter(({ tokenId }) => tokenId)
  const sentNfts = nfts.filter(({ units }) => units.startsWith('-'))
  const receivedCount = nfts.reduce(
    (sum, nft) => sum + (sentNfts.includes(nft) ? 0n : BigInt(nft.units)),
    0n,
  )
  const isPaid = changes.some(({ units }) => units.startsWith('-'))

  const isMoved = ({ name, value }: NamedValue) => {
    const number = BigInt(String(value))
    const isNear = ({ tokenId, units }: AssetAmount) => {
      const difference = number - BigInt(units.replace('-', ''))
      const isCandidate = !tokenId && (name !== 'paid' || units.startsWith('-'))
      return isCandidate && (difference < 0n ? -difference : difference) * FEE_DIVISOR <= number
    }
    if (name === 'made') return number === receivedCount || (isPaid && changes.some(isNear))
    // Withdrawing 0 claims the rewards.
    if (number === ALL || (name === 'amount' && number === 0n)) return changes.length > 0
    if (name === 'what' && nfts.some(({ tokenId }) => tokenId === String(number))) return true
    return changes.some(isNear)
  }
  const isOwn = ({ name, type, value }: NamedValue) => {
    if (name?.startsWith('any') || !/^(address|uint|bytes32)/.test(type)) return true
    const number = BigInt(String(value))
    if (name === 'known') return spenderName(String(value)) !== null
    if (name === 'pool') return number < MAX_POOLS
    // A number or hash in this range could be an address.
    if (type !== 'address' && (number < MIN_ADDRESS || number >= MIN_HASH)) return true
    if (name !== 'token') return number === BigInt(from) || (name === 'optional' && number === 0n)
    return COINS.includes(number) || changes.some(({ token = '' }) => BigInt(token) === number)
  }
  const isNamed = ({ tokenId }: AssetAmount) =>
    values.some(({ name, value }) => name === 'what' && String(value) === tokenId)
  return values.filter(isAmount).every(isMoved) && values.every(isOwn) && sentNfts.every(isNamed)
}
