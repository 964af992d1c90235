import { encodeFunctionData, parseAbi } from 'viem'
import { expect, test } from 'vitest'
import { isSafeCall } from './safeMethods'

const own = `0x${'a1'.repeat(20)}`
const thief = `0x${'b2'.repeat(20)}`
const shop = `0x${'c3'.repeat(20)}`
const token = `0x${'d4'.repeat(20)}`
const nobody = `0x${'0'.repeat(40)}`

const coins = (units: string) => ({ units })
const tokens = (units: string) => ({ token, units })
const tokenId = (units: string) => ({ token, tokenId: '7', units })

const dropOf = 'mintPublic(address,address,address,uint256)'
const campaign = 'claim(uint256,address,uint256,uint256,address,bytes)'
const several =
  'claim(address,uint256,uint256,address,uint256,(bytes32[],uint256,uint256,address),bytes)'
const anyList = [[], 0n, 0n, nobody]

/** Aave's pool on Ethereum. */
const pool = '0x87870bca3f3fd6335c3f4ce8392d69350b4fa4e2'
const withPermit =
  'requestWithdrawalsWithPermit(uint256[],address,(uint256,uint256,uint8,bytes32,bytes32))'
const permit = [5n, 9n, 27, `0x${'ab'.repeat(32)}`, `0x${'cd'.repeat(32)}`]
const encode = (method: string, args: unknown[]) =>
  encodeFunctionData({ abi: parseAbi([`function ${method}`] as string[]), args })
const claim = encode('claim(address)', [own])
const stake = encode('stake(uint256)', [5n])

test.each<[string, string, unknown[], object[], boolean]>([
  ['a piece of a drop', dropOf, [shop, shop, nobody, 1n], [coins('-5'), tokenId('1')], true],
  [
    'two for the price, of which one comes',
    dropOf,
    [shop, shop, nobody, 2n],
    [tokenId('1')],
    false,
  ],
  ['one for the thief', dropOf, [shop, shop, thief, 1n], [coins('-5')], false],
  ['three alike', several, [own, 7n, 3n, nobody, 5n, anyList, '0x'], [tokenId('3')], true],
  ['the badge of a campaign', campaign, [9n, shop, 5n, 0n, own, '0x12'], [tokenId('1')], true],
  ["the thief's badge", campaign, [9n, shop, 5n, 0n, thief, '0x12'], [tokenId('1')], false],
  ['to stake for safety', 'stake(address,uint256)', [own, 5n], [tokens('-5')], true],
  ['to stake for the thief', 'stake(address,uint256)', [thief, 5n], [tokens('-5')], false],
  ['to end that', 'redeem(address,uint256)', [own, 2n ** 256n - 1n], [tokens('5')], true],
  ['to end that for the thief', 'redeem(address,uint256)', [thief, 5n], [tokens('5')], false],
  ['rewards', 'claimAllRewards(address[],address)', [[shop], own], [tokens('5')], true],
  ["the thief's", 'claimAllRewards(address[],address)', [[shop], thief], [], false],
  [
    'coins for a ticket',
    'claimWithdrawals(uint256[],uint256[])',
    [[7n], [3n]],
    [tokenId('-1')],
    true,
  ],
  ['what a stake has earned', 'withdraw(uint256,uint256)', [3n, 0n], [tokens('5')], true],
  ['coins lent', 'depositETH(address,address,uint16)', [pool, own, 0], [coins('-5')], true],
  ['coins lent for the thief', 'depositETH(address,address,uint16)', [pool, thief, 0], [], false],
  ['coins lent to his pool', 'depositETH(address,address,uint16)', [thief, own, 0], [], false],
  ['lent coins', 'withdrawETH(address,uint256,address)', [pool, 5n, own], [coins('5')], true],
  ['them for the thief', 'withdrawETH(address,uint256,address)', [pool, 5n, thief], [], false],
  [
    'coins paid back',
    'repayETH(address,uint256,uint256,address)',
    [pool, 5n, 2n, own],
    [coins('-5')],
    true,
  ],
  [
    'a restaked token',
    'depositIntoStrategy(address,address,uint256)',
    [shop, token, 5n],
    [tokens('-5')],
    true,
  ],
  ['a ticket for coins', withPermit, [[5n], own, permit], [tokens('-5'), tokenId('1')], true],
  ['a ticket for the thief', withPermit, [[5n], thief, permit], [tokens('-5')], false],
  ['two rewards', 'multicall(bytes[])', [[claim, claim]], [tokens('5')], true],
  ['a reward and a stake', 'multicall(bytes[])', [[claim, stake]], [tokens('5')], false],
  ['a reward while a piece leaves', 'multicall(bytes[])', [[claim]], [tokenId('-1')], false],
  ['out of a guild, the first one', 'leave(uint256)', [0n], [], false],
  ['a keeper by his hash', 'stake(uint256)', [2n ** 255n + 7n], [coins('-5')], false],
  ['for another', 'claimWithdrawals(uint256[],uint256[])', [[8n], [3n]], [tokenId('-1')], false],
])('the safe list checks a call for %s', (_, method, args, changes, isOne) => {
  expect(isSafeCall({ from: own, to: shop, data: encode(method, args) }, changes as never)).toBe(
    isOne,
  )
})
