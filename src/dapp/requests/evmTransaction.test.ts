import { encodeAbiParameters, encodeFunctionData, erc20Abi, erc721Abi, type Hex } from 'viem'
import { beforeEach, expect, test, vi } from 'vitest'
import { decodeEvmTx, readTransaction } from './evmTransaction'

const TOKEN = '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48'
const STRANGER = '0x1111111111111111111111111111111111111111'
const ROUTER = '0x3fC91A3afd70395Cd496C647d5a6CC9D4B2b7FAD'
const OWN = '0x2222222222222222222222222222222222222222'
const OWNER = { address: OWN, chainId: 1 }
const SUPPLY = 10n ** 15n
const MAX = 2n ** 256n - 1n

const uint = (value: bigint) => encodeAbiParameters([{ type: 'uint256' }], [value])
const word = (address: string) => address.slice(2).padStart(64, '0')
let answers: Record<string, Hex>

beforeEach(() => {
  answers = {
    '0x313ce567': uint(6n),
    '0x95d89b41': encodeAbiParameters([{ type: 'string' }], ['USDC']),
    '0x18160ddd': uint(SUPPLY),
  }
  vi.stubGlobal('fetch', async (_url: string, { body }: { body: string }) => {
    const { id, params } = JSON.parse(body)
    return Response.json({ jsonrpc: '2.0', id, result: answers[params[0].data] ?? '0x' })
  })
})

const transfer = (amount: bigint) =>
  encodeFunctionData({ abi: erc20Abi, functionName: 'transfer', args: [STRANGER, amount] })
const approve = (spender: Hex, amount: bigint) =>
  encodeFunctionData({ abi: erc20Abi, functionName: 'approve', args: [spender, amount] })
const approveAll = (approved: boolean) =>
  encodeFunctionData({
    abi: erc721Abi,
    functionName: 'setApprovalForAll',
    args: [STRANGER, approved],
  })

const decode = async (request: object) => {
  const tx = readTransaction({ to: TOKEN, ...request }, OWNER)
  return (await decodeEvmTx('ETH', tx, OWN, (text) => text)).view
}

test.each<[string, Hex, string, string[]]>([
  ['all there is', approve(STRANGER, MAX), '无上限', ['无限额度授权', '陌生授权对象']],
  ['all there is, to a known spender', approve(ROUTER, MAX), '无上限', ['无限额度授权']],
  [
    'the whole supply',
    approve(ROUTER, SUPPLY),
    '1000000000',
    ['授权额度不低于代币总量,相当于无上限'],
  ],
  ['a little less', approve(ROUTER, SUPPLY - 1n), '999999999.999999', []],
  ['nothing any more', approve(STRANGER, 0n), '0', []],
  [
    'every collectible',
    approveAll(true),
    '全部',
    ['对方可以转走你在这个合集里的全部 NFT', '陌生授权对象'],
  ],
  // A signer adds the missing half byte, older tokens the missing end.
  ['all, disguised at the start', `0x${approve(ROUTER, MAX).slice(3)}`, '无上限', ['无限额度授权']],
  ['all, cut at the end', approve(ROUTER, MAX).slice(0, -2) as Hex, '无上限', ['无限额度授权']],
])('an allowance for %s', async (_, data, amountText, risks) => {
  expect(await decode({ data })).toMatchObject({ amountKind: 'approve', amountText, risks })
  expect(await decode({ input: data })).toMatchObject({ amountKind: 'approve', amountText, risks })
})

test.each<[string, object, object]>([
  [
    'a token transfer',
    { data: transfer(1_500_000n) },
    { amountKind: 'spend', amountText: '1.5', tokenSymbol: 'USDC', coinsAlong: undefined },
  ],
  [
    'coins behind a token transfer',
    { data: transfer(1n), value: '0xde0b6b3a7640000' },
    { amountKind: 'spend', coinsAlong: '1 ETH' },
  ],
  ['a transfer cut short', { data: transfer(1n).slice(0, -1) }, { amountKind: 'none' }],
  [
    'a payment',
    { value: '1500000000000000000' },
    { amountKind: 'pay', amountText: '1.5', counterparty: { label: '收款地址', addr: TOKEN } },
  ],
  [
    'taking back all collectibles',
    { data: approveAll(false) },
    { amountKind: 'none', risks: [], actionName: 'setApprovalForAll' },
  ],
  [
    'an allowance that another contract passes on',
    {
      to: ROUTER,
      data: `0x87517c45${[TOKEN, STRANGER].map(word).join('')}${uint(MAX >> 96n).slice(2)}${word('0x0')}`,
    },
    {
      tokenAddr: TOKEN.toLowerCase(),
      amountText: '无上限',
      risks: ['无限额度授权', '陌生授权对象'],
    },
  ],
  [
    'the right to borrow in the name of the wallet',
    { data: `0xc04a8a10${word(STRANGER)}${uint(MAX).slice(2)}` },
    { risks: ['对方之后可以转走你的代币'] },
  ],
  [
    'a deposit of tokens',
    { data: `0xb6b55f25${uint(2_000_000n).slice(2)}` },
    { amountKind: 'spend', amountText: '2' },
  ],
])('%s', async (_, request, view) => {
  expect(await decode(request)).toMatchObject(view)
})

test('a token without decimals is counted in whole pieces', async () => {
  answers['0x313ce567'] = uint(0n)
  expect((await decode({ data: transfer(500n) })).amountText).toBe('500')
})

test.each([
  { value: '1.5' },
  { value: '-1' },
  { data: 'approve' },
  { gas: 'much' },
  { from: STRANGER },
  { chainId: '0x38' },
  { to: undefined },
])('%j is refused', (change) => {
  const request = { to: TOKEN, from: OWN.toUpperCase().replace('X', 'x'), chainId: 1, ...change }
  expect(() => readTransaction(request, OWNER)).toThrow(/[\u4e00-\u9fff]/)
})
