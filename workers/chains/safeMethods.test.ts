/*
 * Runs isSafeCall on a table of contract calls and compares its verdict with the expected one.
 * Each row gives a method and its arguments, which are encoded into real call data, and the asset
 * changes that go with the call. Many accepted calls have a twin that differs in one argument or
 * change, so that a single rule decides the verdict. Nothing is shared between rows but constants.
 */
import { encodeFunctionData, parseAbi } from 'viem'
import { expect, test } from 'vitest'
import { isSafeCall } from './safeMethods'

const own = `0x${'a1'.repeat(20)}`
const thief = `0x${'b2'.repeat(20)}`
const shop = `0x${'c3'.repeat(20)}`
const token = `0x${'d4'.repeat(20)}`
/**
 * Zero passes for arguments that the allowlist names "optional", such as the third one of
 * mintPublic.
 */
const nobody = `0x${'0'.repeat(40)}`

const coins = (units: string) => ({ units })
const tokens = (units: string) => ({ token, units })
/**
 * The ID is fixed, so an argument named "what" has to be 7 to account for this NFT being sent.
 */
const nft = (units: string) => ({ token, tokenId: '7', units })

/**
 * Only the types matter for the selector; the argument names that steer the checks come from the
 * allowlist.
 */
const mintPublic = 'mintPublic(address,address,address,uint256)'
const claimBadge = 'claim(uint256,address,uint256,uint256,address,bytes)'
const claimDrop =
  'claim(address,uint256,uint256,address,uint256,(bytes32[],uint256,uint256,address),bytes)'
const emptyAllowlist = [[], 0n, 0n, nobody]

/** Aave's pool on Ethereum. */
const pool = '0x87870bca3f3fd6335c3f4ce8392d69350b4fa4e2'
const withPermit =
  'requestWithdrawalsWithPermit(uint256[],address,(uint256,uint256,uint8,bytes32,bytes32))'
/**
 * The first number is not checked, and 9 and 27 are too small to be an address. The two 32-byte
 * values are at least 2^160, so they can't be one either.
 */
const permit = [5n, 9n, 27, `0x${'ab'.repeat(32)}`, `0x${'cd'.repeat(32)}`]
const encode = (method: string, args: unknown[]) =>
  encodeFunctionData({ abi: parseAbi([`function ${method}`] as string[]), args })
const claim = encode('claim(address)', [own])
/**
 * Its argument counts as an amount, which is enough to have a bundle refused: nobody could tell
 * which change belongs to it.
 */
const stake = encode('stake(uint256)', [5n])

// Columns: title, signature, arguments, changes, verdict. Two NFTs asked for with one received
// fails, because 2 is not 1 and nothing was paid. The largest uint256 means everything and an
// "amount" of 0 claims rewards, but both need at least one change, so leave(0) without changes
// fails. The stake of 2^255 + 7 is far more than a fiftieth away from the 5 that was paid.
test.each<[string, string, unknown[], object[], boolean]>([
  ['mints an NFT', mintPublic, [shop, shop, nobody, 1n], [coins('-5'), nft('1')], true],
  ['pays for two NFTs and gets one', mintPublic, [shop, shop, nobody, 2n], [nft('1')], false],
  ['mints an NFT for somebody else', mintPublic, [shop, shop, thief, 1n], [coins('-5')], false],
  [
    'mints three copies',
    claimDrop,
    [own, 7n, 3n, nobody, 5n, emptyAllowlist, '0x'],
    [nft('3')],
    true,
  ],
  ['claims a badge', claimBadge, [9n, shop, 5n, 0n, own, '0x12'], [nft('1')], true],
  [
    'claims a badge for somebody else',
    claimBadge,
    [9n, shop, 5n, 0n, thief, '0x12'],
    [nft('1')],
    false,
  ],
  ['stakes tokens', 'stake(address,uint256)', [own, 5n], [tokens('-5')], true],
  ['stakes tokens for somebody else', 'stake(address,uint256)', [thief, 5n], [tokens('-5')], false],
  [
    'redeems the whole stake',
    'redeem(address,uint256)',
    [own, 2n ** 256n - 1n],
    [tokens('5')],
    true,
  ],
  [
    'redeems a stake for somebody else',
    'redeem(address,uint256)',
    [thief, 5n],
    [tokens('5')],
    false,
  ],
  ['claims rewards', 'claimAllRewards(address[],address)', [[shop], own], [tokens('5')], true],
  [
    'claims rewards for somebody else',
    'claimAllRewards(address[],address)',
    [[shop], thief],
    [],
    false,
  ],
  [
    'exchanges a withdrawal NFT for coins',
    'claimWithdrawals(uint256[],uint256[])',
    [[7n], [3n]],
    [nft('-1')],
    true,
  ],
  ['claims rewards by withdrawing 0', 'withdraw(uint256,uint256)', [3n, 0n], [tokens('5')], true],
  ['lends coins', 'depositETH(address,address,uint16)', [pool, own, 0], [coins('-5')], true],
  [
    'lends coins for somebody else',
    'depositETH(address,address,uint16)',
    [pool, thief, 0],
    [],
    false,
  ],
  [
    'lends coins to an unknown pool',
    'depositETH(address,address,uint16)',
    [thief, own, 0],
    [],
    false,
  ],
  [
    'withdraws lent coins',
    'withdrawETH(address,uint256,address)',
    [pool, 5n, own],
    [coins('5')],
    true,
  ],
  [
    'withdraws lent coins for somebody else',
    'withdrawETH(address,uint256,address)',
    [pool, 5n, thief],
    [],
    false,
  ],
  [
    'repays a loan',
    'repayETH(address,uint256,uint256,address)',
    [pool, 5n, 2n, own],
    [coins('-5')],
    true,
  ],
  [
    'restakes a token',
    'depositIntoStrategy(address,address,uint256)',
    [shop, token, 5n],
    [tokens('-5')],
    true,
  ],
  ['requests a withdrawal NFT', withPermit, [[5n], own, permit], [tokens('-5'), nft('1')], true],
  [
    'requests a withdrawal NFT for somebody else',
    withPermit,
    [[5n], thief, permit],
    [tokens('-5')],
    false,
  ],
  ['claims two rewards at once', 'multicall(bytes[])', [[claim, claim]], [tokens('5')], true],
  [
    'claims a reward and stakes an amount at once',
    'multicall(bytes[])',
    [[claim, stake]],
    [tokens('5')],
    false,
  ],
  ['claims a reward and loses an NFT', 'multicall(bytes[])', [[claim]], [nft('-1')], false],
  ['names a beneficiary by a small number', 'leave(uint256)', [0n], [], false],
  ['names a beneficiary by a hash', 'stake(uint256)', [2n ** 255n + 7n], [coins('-5')], false],
  [
    'exchanges another withdrawal NFT',
    'claimWithdrawals(uint256[],uint256[])',
    [[8n], [3n]],
    [nft('-1')],
    false,
  ],
])('isSafeCall checks a call that %s', (_, method, args, changes, isSafe) => {
  // The cast lets the loosely typed rows through. The verdict depends on the sender, the data and
  // the changes, not on the called contract.
  expect(isSafeCall({ from: own, to: shop, data: encode(method, args) }, changes as never)).toBe(
    isSafe,
  )
})
