/*
 * Checks the lines, amounts and warnings that outcomeOf produces, with market prices, the token
 * list and the node's answers replaced by fixed values. Approval cases begin with raw call data,
 * which readTransaction and readCall turn into a simulation, while the other cases hand over
 * balance changes directly. The outcome helper runs outcomeOf and adds the verdict of
 * warningsNeedAck, so that one comparison covers amounts, risks and the tick. The fetch stub is
 * set anew before each test, because some tests replace it with their own.
 */
import { encodeAbiParameters, encodeFunctionData, erc20Abi, erc721Abi, type Hex } from 'viem'
import { beforeEach, expect, test, vi } from 'vitest'
import { readCall } from '../../../workers/chains/readCall'
import {
  GIVES_WALLET,
  MAY_DO_MORE,
  type SimulationResult,
  UNKNOWN_RESULT,
} from '../../../workers/chains/simulationResult'
import { readTransaction } from './evmTransaction'
import { outcomeOf } from './outcome'
import { IS_ORDER, mostSevereFirst, warningsNeedAck } from './riskWarnings'

const USDC = '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48'
const WBTC = '0x2260FAC5E5542a773Aa44fBCfeDf7C193bc2C599'
/** An Ethereum token with the symbol of another chain's coin. */
const OLDER_TON = '0x2be5e8c109e2197D077D13A82dAead6a9b3433C5'
/**
 * Reports the symbol USDC through the fetch stub but isn't on the token list, so its lines must
 * come out unverified.
 */
const FALSE_USDC = '0x3333333333333333333333333333333333333333'
const STRANGER = '0x1111111111111111111111111111111111111111'
/**
 * Unlike STRANGER, this spender has a name in the wallet, so approvals for it must not list the
 * risk of an unknown spender.
 */
const ROUTER = '0x3fC91A3afd70395Cd496C647d5a6CC9D4B2b7FAD'
const OWN = '0x2222222222222222222222222222222222222222'
/**
 * With 6 decimals, this is 10^15 / 10^6 = 1,000,000,000 tokens, the figure that the supply cases
 * expect.
 */
const SUPPLY = 10n ** 15n
const MAX = 2n ** 256n - 1n

// Vitest hoists this call above the constants. The factory can mention USDC or WBTC only because
// the functions read them when they are called, after the constants are set.
vi.mock('../../api/wallet', async (original) => ({
  ...(await original<object>()),
  Market: {
    // The keys are coin IDs, not symbols. Nothing here gives WBTC a price, which the swap test
    // needs for its case without a known price.
    prices: async () => ({
      ethereum: { usd: 3000 },
      'usd-coin': { usd: 1 },
      'the-open-network': { usd: 6 },
    }),
  },
  Tokens: {
    list: async () => ({
      list: [
        { symbol: 'USDC', address: USDC, decimals: 6, verified: true },
        { symbol: 'WBTC', address: WBTC, decimals: 8, verified: true },
        { symbol: 'TON', address: OLDER_TON, decimals: 6, verified: true },
      ],
    }),
    // Answers the same for whatever token is asked about. The 5 decimals are what the Solana test
    // expects to win over the node's 18.
    resolve: async () => ({ symbol: 'CAT', decimals: 5 }),
  },
}))

const uint = (value: bigint) => encodeAbiParameters([{ type: 'uint256' }], [value])

beforeEach(() => {
  // Every contract returns these facts.
  const answers: Record<string, Hex> = {
    '0x313ce567': uint(6n),
    '0x95d89b41': encodeAbiParameters([{ type: 'string' }], ['USDC']),
    '0x18160ddd': uint(SUPPLY),
  }
  // The answer depends on the call data alone and not on the called address, so a false token
  // gives the same facts as the genuine one. Other call data gets an empty result.
  vi.stubGlobal('fetch', async (_url: string, { body }: { body: string }) => {
    const { id, params } = JSON.parse(body)
    return Response.json({ jsonrpc: '2.0', id, result: answers[params[0].data] ?? '0x' })
  })
})

/**
 * Missing fields become empty lists, and the translator returns its input, so that risks and
 * amounts can be compared with the Chinese source texts.
 */
const outcome = async (simulation: Partial<SimulationResult>) => {
  const all = { changes: [], recipients: [], risks: [], ...simulation }
  const { lines, risks } = await outcomeOf('ETH', all, (text) => text)
  return { amounts: lines.map(({ amount }) => amount), lines, risks, asks: warningsNeedAck(risks) }
}

const approve = (spender: Hex, amount: bigint) =>
  encodeFunctionData({ abi: erc20Abi, functionName: 'approve', args: [spender, amount] })
const approveAll = (approved: boolean) =>
  encodeFunctionData({
    abi: erc721Abi,
    functionName: 'setApprovalForAll',
    args: [STRANGER, approved],
  })
const ALL = '对方可以转走你在这个合集里的全部 NFT'
const LATER = '对方之后可以转走你的代币'

// Each row holds the call data, the amounts, the risks in their exact order, and whether the tick
// is needed. The two supply rows mark the boundary in approvalRisks: an amount equal to the supply
// counts as unlimited, while one base unit less gives 999,999,999.999999 USDC and no risk for a
// known spender.
test.each<[string, Hex, string[], string[], boolean]>([
  [
    'an unlimited approval',
    approve(STRANGER, MAX),
    ['无上限 USDC'],
    ['无限额度授权', '陌生授权对象'],
    true,
  ],
  [
    'an unlimited approval for a known contract',
    approve(ROUTER, MAX),
    ['无上限 USDC'],
    ['无限额度授权'],
    true,
  ],
  [
    'an approval of the whole supply',
    approve(ROUTER, SUPPLY),
    ['1,000,000,000 USDC'],
    ['授权额度不低于代币总量,相当于无上限'],
    true,
  ],
  [
    'an approval just below the supply',
    approve(ROUTER, SUPPLY - 1n),
    ['999,999,999.999999 USDC'],
    [],
    false,
  ],
  [
    'a small approval for an unknown spender',
    approve(STRANGER, 5n),
    ['0.000005 USDC'],
    [LATER, '陌生授权对象'],
    true,
  ],
  ['a revoked approval', approve(STRANGER, 0n), ['0 USDC'], [], false],
  ['a collection approval', approveAll(true), ['全部 USDC'], [ALL, '陌生授权对象'], true],
  ['a revoked collection approval', approveAll(false), ['0 USDC'], [], false],
  // A signer adds a missing half byte at the start, and older tokens add missing digits at the end.
  [
    'an unlimited approval with half a byte missing at the start',
    `0x${approve(ROUTER, MAX).slice(3)}`,
    ['无上限 USDC'],
    ['无限额度授权'],
    true,
  ],
  [
    'an unlimited approval with digits missing at the end',
    approve(ROUTER, MAX).slice(0, -2) as Hex,
    ['无上限 USDC'],
    ['无限额度授权'],
    true,
  ],
])('the sheet of an approval: %s', async (_, data, amounts, risks, asks) => {
  const wallet = { address: OWN, chainId: 1 }
  // The rows with missing digits pass only if these two readers restore the full amount before
  // outcomeOf sees it.
  const { to, ...tx } = readTransaction({ to: USDC, data }, wallet)
  const seen = await outcome(readCall({ ...tx, to, from: OWN }))
  expect(seen).toMatchObject({ amounts, risks, asks })
})

/**
 * A change without a token is one of the native coin.
 */
const coins = (units: string) => ({ units, decimals: 18 })
const tokens = (token: string, units: string) => ({ token, units, decimals: 6 })

// Decimals decide these figures. For the stablecoin its own 6 decimals win over the node's 18, so
// 3050000000 units are 3,050. For the loss of WBTC the smaller of 18 and 8 counts, so 300000000
// units are 3. Fake tokens need the tick only if something is paid for them, not as a gift.
test.each<[string, SimulationResult['changes'], string[], boolean]>([
  [
    'a purchase of genuine tokens',
    [coins('-1000000000000000000'), tokens(USDC, '3050000000')],
    ['-1 ETH', '+3,050 USDC'],
    false,
  ],
  [
    'a purchase of fake tokens needs the tick',
    [coins('-1000000000000000000'), tokens(FALSE_USDC, '3050000000')],
    ['-1 ETH', '+3,050 USDC'],
    true,
  ],
  [
    'a stablecoin with wrong decimals of the node',
    [{ token: USDC, units: '-3050000000', decimals: 18 }],
    ['-3,050 USDC'],
    false,
  ],
  [
    'a listed token with wrong decimals of the node',
    [{ token: WBTC, units: '-300000000', decimals: 18 }],
    ['-3 WBTC'],
    false,
  ],
  ['fake tokens as a gift', [tokens(FALSE_USDC, '5000000')], ['+5 USDC'], false],
  [
    'a purchase of an NFT',
    [coins('-1000000000000000000'), { token: FALSE_USDC, units: '1', tokenId: '7' }],
    ['-1 ETH', '+#7 USDC'],
    false,
  ],
  ['a tiny loss', [coins('-1')], ['<0.000001 ETH'], false],
  ['the loss of an NFT', [{ token: FALSE_USDC, units: '-1', tokenId: '7' }], ['-#7 USDC'], false],
])('%s', async (_, changes, amounts, asks) => {
  const seen = await outcome({ changes })
  expect(seen).toMatchObject({ amounts, asks })
  // Only FALSE_USDC may be unverified, so the native coin has to count as verified. A row has at
  // most one such change, so the sorting of the lines can't upset the comparison.
  const unverified = seen.lines.filter(({ isVerified }) => !isVerified)
  expect(unverified.map(({ token }) => token)).toEqual(
    changes.map(({ token }) => token).filter((token) => token === FALSE_USDC),
  )
})

test('a node cannot make the loss of an unlisted token look tiny', async () => {
  const [token, risks] = ['7GCihgDB8fe6KNjn2MYtkzZcRjQy3t9GHdC8uHYmW2hr', []]
  // With the node's 18 decimals this would be a speck. A loss uses the smaller number, here 5, so
  // 5000000 / 10^5 = 50.
  const changes = [{ token, units: '-5000000', decimals: 18 }]
  const { lines } = await outcomeOf('SOL', { changes, recipients: [], risks }, String)
  expect(lines.map(({ amount }) => amount)).toEqual(['-50 CAT'])
})

test('losses are listed above gains and worthless tokens', async () => {
  const gifts = [1, 2, 3, 4, 5, 6].map((tokenId) => ({
    token: FALSE_USDC,
    units: '1',
    tokenId: `${tokenId}`,
  }))
  const approvals = [{ token: USDC, units: '7000000', spender: ROUTER }]
  const changes = [...gifts, tokens(FALSE_USDC, '-9000000'), tokens(USDC, '-5000000000')]
  const { amounts, asks } = await outcome({ changes, approvals })
  // Losses come first, the largest known value on top. The unlisted token sorts with value 0, then
  // the approval follows, then the gifts. Two losses and one approval just reach MAX_LOSSES
  // without exceeding it, so no tick is needed.
  expect(amounts.slice(0, 4)).toEqual(['-5,000 USDC', '-9 USDC', '7 USDC', '+#1 USDC'])
  expect(asks).toBe(false)

  // Two specks beside the two real losses make four losses, one more than allowed without a
  // warning. The specks must not push the 5,000 USDC from the top.
  const specks = [coins('-1'), { ...coins('-1'), token: FALSE_USDC }]
  const many = await outcome({ changes: [...specks, ...changes] })
  expect(many).toMatchObject({ asks: true })
  expect(many.amounts[0]).toBe('-5,000 USDC')
})

test('an NFT that looks like a token is counted in base units', async () => {
  // The contract answers nothing, so no decimals are known and 1234 units appear undivided.
  vi.stubGlobal('fetch', async () => Response.json({ jsonrpc: '2.0', id: 1, result: '0x' }))
  const { amounts } = await outcome({ changes: [{ token: FALSE_USDC, units: '-1234' }] })
  expect(amounts).toEqual([expect.stringMatching(/^-1,234 /)])
})

test('a swap needs the tick if its known prices differ by more than 5%', async () => {
  // The user gets 1 ETH for 3,000 dollars. Paying 3,150 loses 4.8%, which passes, while paying
  // 3,160 loses 5.1%, which warns.
  const swap = (dollars: string, isSwap = true) =>
    outcome({ isSwap, changes: [tokens(USDC, dollars), coins('1000000000000000000')] })
  expect(await swap('-3150000000')).toMatchObject({ asks: false })
  expect(await swap('-3160000000')).toMatchObject({ asks: true })
  // A deposit that also claims a reward is no swap.
  expect(await swap('-3160000000', false)).toMatchObject({ asks: false })
  const unknown = [tokens(USDC, '-3160000000'), { ...coins('5'), token: WBTC }]
  expect(await outcome({ isSwap: true, changes: unknown })).toMatchObject({ asks: false })
})

test("the fairness of an order depends on the token's price, not on its symbol", async () => {
  // Pays 6,000 dollars. Two ETH are worth just that, so the order warning disappears. The 1,000
  // units of the older TON would match, too, at 6 dollars each, but that price belongs to another
  // coin, so the warning must stay.
  const risksOf = async (token?: string) => {
    const gets = token ? tokens(token, '1000000000') : coins('2000000000000000000')
    const order = {
      changes: [tokens(USDC, '-6000000000'), gets],
      recipients: [],
      risks: [IS_ORDER],
    }
    return (await outcomeOf('ETH', order, String, { isShortOrder: true })).risks
  }
  expect(await risksOf()).toEqual([])
  expect(await risksOf(OLDER_TON)).toEqual([IS_ORDER])
})

test('an unknown result needs the tick', async () => {
  expect(await outcome({ risks: [UNKNOWN_RESULT] })).toMatchObject({ asks: true })
})

test('the loss of the whole wallet is the first warning', () => {
  // The gravest warning stands last here, so returning the list unchanged would fail.
  const risks = ['陌生授权对象', UNKNOWN_RESULT, MAY_DO_MORE, GIVES_WALLET]
  expect(mostSevereFirst(risks)).toEqual([
    GIVES_WALLET,
    UNKNOWN_RESULT,
    MAY_DO_MORE,
    '陌生授权对象',
  ])
})

test('small approvals on Tron need no tick for contracts, only for people', async () => {
  const [owner, token] = [
    'TJRabPrwbZy45sbavfcjinPJC18kjpRTv8',
    'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t',
  ]
  const ticks = async (type: string, units: string) => {
    // One answer serves both questions to the node, the type of the spender's account and the
    // result of a contract call. Tron's results have no 0x prefix, hence the slice. Against
    // 100,000,000 units, the approvals below are 10% and 60%.
    const answer = { type, constant_result: [uint(100_000_000n).slice(2)] }
    vi.stubGlobal('fetch', async () => Response.json(answer))
    const approval = { token, units, spender: 'TKzxdSv2FZKQrEqkKVgp5DcwEXBEKMg2Ax' }
    const simulation = { changes: [], recipients: [], risks: [], approvals: [approval] }
    return warningsNeedAck((await outcomeOf('TRX', simulation, String, { owner })).risks)
  }
  expect(await ticks('Contract', '10000000')).toBe(false)
  expect(await ticks('Contract', '60000000')).toBe(true)
  expect(await ticks('Normal', '10000000')).toBe(true)
})
