import {
  AccountRole,
  address,
  createNoopSigner,
  getBase64EncodedWireTransaction,
  type Instruction,
} from '@solana/kit'
import { getAssignInstruction, getCreateAccountWithSeedInstruction } from '@solana-program/system'
import {
  AuthorityType,
  getApproveInstruction,
  getSetAuthorityInstruction,
  getTokenDecoder,
} from '@solana-program/token'
import { encodeFunctionData, erc20Abi, type Hex, parseUnits } from 'viem'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { SwapBuild } from '../../../src/api/wallet'
import { decimalText, toBaseUnits } from '../../../src/format/amounts'
import { wait } from '../../../src/platform/durations'
import { isTrusted, routersFor } from '../../../src/trade/swap/routers'
import type { Arrival } from '../../../workers/chains/arrival'
import { callEvm } from '../../../workers/chains/evm'
import { simulateEvm } from '../../../workers/chains/evmSimulation'
import type { Job } from '../../../workers/chains/job'
import { rpc } from '../../../workers/chains/node'
import { failedSimulation, MAY_DO_MORE } from '../../../workers/chains/simulationResult'
import { MEMO_PROGRAM } from '../../../workers/chains/solanaPrograms'
import { readSolana } from '../../../workers/chains/solanaSimulation'
import { swapSolana } from '../../../workers/chains/solanaSwap'
import type { Terms } from '../../../workers/chains/terms'
import { swapTron } from '../../../workers/chains/tron'
import { keysOfPhrase } from '../../../workers/privatekey/derive'
import { keySigner } from '../../../workers/privatekey/keySigner'
import { chainMoney } from '../../chains/catalogue'
import { tokenAccountOf, transferOf, unsignedTransaction } from '../../chains/solana/transfer'
import { otherPurse, TREASURY } from '../../payouts/purse'
import { startService, type TestService } from '../../testClient'

const words = vi.hoisted(() => ({ areRead: true }))
vi.mock('../../../workers/chains/solanaInstructions', async (importOriginal) => {
  const { staysWithinTerms: saysNoMore } =
    await importOriginal<typeof import('../../../workers/chains/solanaInstructions')>()
  const read: typeof saysNoMore = async (...args) => !words.areRead || saysNoMore(...args)
  return { staysWithinTerms: read }
})

let server: TestService
beforeAll(async () => {
  server = await startService()
})
afterAll(() => server.end())

const signerOf = (word: string, last: string) =>
  keySigner(keysOfPhrase(`${`${word} `.repeat(11)}${last}`))
const ann = signerOf('test', 'junk')
const bob = signerOf('abandon', 'about')

const NATIVE = '0xEeeeeEeeeEeEeeEeEeEeeEEEeeeeEeeeeeeeEEeE'
const contractOf = (chain: string, symbol: string) =>
  chainMoney[chain]?.tokens.find((token) => token.symbol === symbol)?.address ?? NATIVE

const jobOn = (node: string, signer = ann): Job => ({
  userId: 1,
  signer,
  node: `${server.service.origin}/chain/${node}`,
  shownFee: 100,
  ensureInTime() {},
})

const fund = (chain: string, amount: string, token?: string) =>
  server.service.chains.fund({
    chain,
    token,
    amount,
    address: ann.addresses[chain] ?? ann.addresses.EVM ?? '',
  })

async function held(chain: string, symbol: string, signer = ann) {
  const holdings = await server.service.chains.holdings({
    addresses: signer.addresses,
    addressList: [],
  })
  return Number(
    holdings.find((holding) => holding.chain === chain && holding.symbol === symbol)?.amount ?? 0,
  )
}

type Pair = { from: [chain: string, symbol: string]; to: [chain: string, symbol: string] }

const quote = async ({ from, to }: Pair, amountIn: string, toAddress?: string) =>
  (
    await server.call('POST', '/api/swap/quote', {
      body: {
        fromChain: from[0],
        fromToken: contractOf(...from),
        toChain: to[0],
        toToken: contractOf(...to),
        amountIn,
        toAddress,
      },
    })
  ).body

async function build(pair: Pair, amountIn: string, recipient = ann, seller = ann) {
  const { routes } = await quote(pair, amountIn)
  const { body } = await server.call('POST', '/api/swap/build', {
    body: {
      route_id: routes[0].route_id,
      sender: seller.addresses[pair.from[0]] ?? seller.addresses.EVM,
      recipient: recipient.addresses[pair.to[0]] ?? recipient.addresses.EVM,
    },
  })
  const { amountOutReadable: expected } = routes[0]
  const [chain, symbol] = pair.to
  const { tokens = [], decimals = 0 } = chainMoney[chain] ?? {}
  const token = tokens.find((candidate) => candidate.symbol === symbol)
  const units = toBaseUnits(decimalText(expected * 0.999_999) ?? '', token?.decimals ?? decimals)
  const arrival: Arrival = {
    chain,
    to: recipient.addresses[chain] ?? recipient.addresses.EVM ?? '',
    least: { token: token?.address, units: String(units) },
  }
  return { built: body.built, expected: expected as number, arrival }
}

/** Deliveries that an order doesn't guarantee. */
const others = ({ chain, to, least }: Arrival): Arrival[] => [
  { chain: chain === 'BSC' ? 'ETH' : 'BSC', to, least },
  { chain, to: `0x${'b'.repeat(40)}`, least },
  { chain, to, least: { ...least, token: `0x${'b'.repeat(40)}` } },
  { chain, to, least: { ...least, units: `${least.units}0` } },
]
async function ensureTrustedFor(chain: string, built: SwapBuild, arrival: Arrival) {
  const call = { to: '', data: '', ...built, spender: built.routerAddress ?? '' }
  expect(await isTrusted(chain, call, arrival)).toBe(true)
  for (const other of others(arrival)) expect(await isTrusted(chain, call, other)).toBe(false)
}

const approval = (spender: string, units: string) =>
  encodeFunctionData({
    abi: erc20Abi,
    functionName: 'approve',
    args: [spender as Hex, BigInt(units)],
  })
const approve = (chain: string, token: string, spender: string, units: string) =>
  callEvm(jobOn(`evm/${chain}`), chain, { to: token, value: 0n, data: approval(spender, units) })

async function settled(chain: string, hash: string) {
  for (;;) {
    const { status } = await server.service.chains.status(chain, hash)
    if (status !== 'pending') return status
    await wait(100)
  }
}

const progress = async (from: string, to: string, txHash: string) =>
  (
    await server.call(
      'GET',
      `/api/swap/status?provider=x&fromChain=${from}&toChain=${to}&txHash=${txHash}`,
    )
  ).body

test.concurrent('an order on an EVM chain can be filled once, by its seller, with the exact allowance', async () => {
  await fund('BSC', '1')
  await fund('BSC', '100', 'USDT')
  await server.service.chains.fund({ chain: 'BSC', address: bob.addresses.EVM ?? '', amount: '1' })
  const pair: Pair = { from: ['BSC', 'USDT'], to: ['BSC', 'BNB'] }
  const units = parseUnits('40', 18).toString()
  const { built, expected, arrival } = await build(pair, units)
  await ensureTrustedFor('BSC', built, arrival)
  const fill = (signer = ann) =>
    callEvm(jobOn('evm/BSC', signer), 'BSC', {
      to: built.to,
      value: BigInt(built.value),
      data: built.data,
      gas: BigInt(Math.ceil(built.gas * 1.2)),
    })

  // The simulation can include the approval.
  const usdt = contractOf('BSC', 'USDT')
  const call = { from: ann.addresses.EVM ?? '', to: built.to, data: built.data }
  const data = approval(built.routerAddress, units)
  const simulation = (before: { to: string; data: string }[]) =>
    simulateEvm(jobOn('evm/BSC').node, call, before)
  expect((await simulation([])).risks).toEqual(failedSimulation.risks)
  expect(await simulation([{ to: usdt, data }])).toMatchObject({
    changes: [{ token: usdt.toLowerCase(), units: `-${units}` }, { units: expect.any(String) }],
    approvals: [],
    risks: [MAY_DO_MORE], // the key page doesn't know the routers
  })

  // Fails without the allowance, and for other senders.
  const refused = [await fill(), await fill(bob)]
  await settled('BSC', await approve('BSC', contractOf('BSC', 'USDT'), built.routerAddress, units))
  for (const hash of refused) expect(await settled('BSC', hash)).toBe('failed')
  expect(await held('BSC', 'USDT')).toBe(100)

  const before = await held('BSC', 'BNB')
  const [hash, again] = [await fill(), await fill()]
  expect(await settled('BSC', hash)).toBe('confirmed')
  expect(await settled('BSC', again)).toBe('failed')
  expect(await progress('BSC', 'BSC', hash)).toEqual({ status: 'done' })
  expect(await held('BSC', 'USDT')).toBe(60)
  expect((await held('BSC', 'BNB')) - before).toBeCloseTo(expected, 3)
  expect(expected * 680).toBeGreaterThan(35)

  const { token } = server.signIn('ann@example.com')
  const { body } = await server.call('POST', '/swap/allowance', {
    token,
    body: {
      chain: 'BSC',
      token: contractOf('BSC', 'USDT'),
      owner: ann.addresses.EVM,
      spender: built.routerAddress,
    },
  })
  expect(body).toEqual({ allowance: '0' })
})

test.concurrent.each<[Pair, string, 'late'?]>([
  [{ from: ['BASE', 'ETH'], to: ['ARBITRUM', 'USDC'] }, '100000000000000000'],
  [{ from: ['SOL', 'USDC'], to: ['BASE', 'USDT'] }, '25000000'],
  [{ from: ['SOL', 'SOL'], to: ['SOL', 'USDT'] }, '300000000'],
  [{ from: ['TRX', 'USDT'], to: ['SOL', 'USDC'] }, '10000000'],
  [{ from: ['POLYGON', 'USDC'], to: ['TRX', 'TRX'] }, '5000000'],
  // A late payment buys at the current price.
  [{ from: ['OPTIMISM', 'ETH'], to: ['BASE', 'USDC'] }, '20000000000000000', 'late'],
])('the bought coins are delivered: %j', async ({ from, to }, units, isLate) => {
  const [chain, symbol] = from
  await fund(chain, chain === 'TRX' ? '100' : '3')
  if (contractOf(...from) !== NATIVE) await fund(chain, '50', symbol)
  const { built, expected, arrival } = await build({ from, to }, units, bob)
  if (isLate) {
    const { changes } = server.service.db
      .prepare(
        `update swap_transfers set until = 1, order_json = json_set(order_json, '$.boughtUnits',
           json_extract(order_json, '$.boughtUnits') || '0')
         where json_extract(order_json, '$.soldUnits') = ?`,
      )
      .run(units)
    expect(changes).toBe(1)
  }

  const token = contractOf(chain, symbol) === NATIVE ? undefined : contractOf(chain, symbol)
  async function send(): Promise<string> {
    if (chain === 'SOL') {
      const wallet = ann.addresses.SOL ?? ''
      const sale = { wire: built.swapTransaction, wallet, terms: { pays: [{ token, units }] } }
      if (to[0] === 'SOL') {
        const gets = [{ token: contractOf(...to), units: '0' }]
        return swapSolana(jobOn('sol'), { ...sale, terms: { ...sale.terms, gets } })
      }
      // The bridge instruction has to contain the delivery.
      const bridge = { ...arrival, programs: routersFor('SOL', to[0]) }
      for (const wrong of [{ programs: [] }, ...others(arrival)]) {
        const swap = swapSolana(jobOn('sol'), { ...sale, bridge: { ...bridge, ...wrong } })
        await expect(swap).rejects.toThrow('没有签名')
      }
      return swapSolana(jobOn('sol'), { ...sale, bridge })
    }
    await ensureTrustedFor(chain, built, arrival)
    if (chain === 'TRX') return swapTron(jobOn('tron'), built, token, BigInt(units))
    if (token) await settled(chain, await approve(chain, token, built.routerAddress, units))
    const { data, value, gas } = built
    return callEvm(jobOn(`evm/${chain}`), chain, {
      to: built.to,
      data,
      value: BigInt(value),
      gas: BigInt(Math.ceil(gas * 1.2)),
    })
  }
  const before = await held(...to, bob)
  const hash = await send()
  expect(await progress(chain, to[0], hash)).toEqual({ status: 'pending' })
  const receiving = { chain: to[0], txHash: expect.any(String) }
  // On one chain, there is no second transaction.
  const done = { status: 'done', ...(chain !== to[0] && { receiving }) }
  const hasArrived = async () => expect(await progress(chain, to[0], hash)).toMatchObject(done)
  await vi.waitFor(hasArrived, { timeout: 25_000, interval: 200 })
  expect((await held(...to, bob)) - before).toBeCloseTo(expected, isLate ? 0 : 4)
})

test.concurrent("a bridge transaction on Solana that also pays others isn't signed", async () => {
  const dora = signerOf('all', 'all')
  const wallet = dora.addresses.SOL ?? ''
  await server.service.chains.fund({ chain: 'SOL', address: wallet, amount: '1' })
  const pair: Pair = { from: ['SOL', 'SOL'], to: ['BASE', 'USDC'] }
  const { built, arrival } = await build(pair, '200000000', dora, dora)
  const bridge = { ...arrival, programs: routersFor('SOL', 'BASE') }
  const job = jobOn('sol', dora)
  const swap = (wire: string, units: string) =>
    swapSolana(job, { wire, wallet, terms: { pays: [{ units }] }, bridge })

  const { message } = await readSolana(job.node, built.swapTransaction)
  const [from, to] = [wallet, bob.addresses.SOL ?? '']
  const transfer = await transferOf({ from, to, units: 300_000_000n, helper: wallet })
  const instructions = [...transfer, ...message.instructions]
  const theft = await unsignedTransaction(server.service, wallet, instructions)
  const stolen = swap(getBase64EncodedWireTransaction(theft), '500000000')
  await expect(stolen).rejects.toThrow('没有签名')

  expect(await settled('SOL', await swap(built.swapTransaction, '200000000'))).toBe('confirmed')
  expect(await held('SOL', 'SOL', dora)).toBeCloseTo(0.8, 4)
})

test("a Solana swap that takes more than agreed isn't signed", async () => {
  await fund('SOL', '5')
  for (const token of ['USDT', 'USDC']) await fund('SOL', '50', token)
  const ownAddress = address(ann.addresses.SOL ?? '')
  const thief = address(bob.addresses.SOL ?? '')
  const owner = createNoopSigner(ownAddress)
  const mint = address(contractOf('SOL', 'USDT'))
  const account = await tokenAccountOf(ownAddress, mint)
  const pay = (units: number, symbol?: string) => {
    const token = symbol && { address: contractOf('SOL', symbol), decimals: 6 }
    return transferOf({
      from: ownAddress,
      to: thief,
      units: BigInt(units),
      token: token || undefined,
      helper: ownAddress,
    })
  }
  const pays = [{ token: mint, units: '10000000' }]
  const wireOf = async (instructions: Instruction[]) =>
    getBase64EncodedWireTransaction(
      await unsignedTransaction(server.service, ownAddress, instructions),
    ) as string
  // Each order has another user, since equal orders would wait for each other.
  let userId = 1
  const noGuarantee = [{ units: '0', token: contractOf('SOL', 'USDC') }]
  const swap = async (
    instructions: Instruction[],
    gets: Terms['gets'] = noGuarantee,
    shownFee = 0.01, // includes accounts that are opened for others
  ) => {
    userId += 1
    const wire = await wireOf(instructions)
    return swapSolana(
      { ...jobOn('sol'), userId, shownFee },
      { wallet: ownAddress, wire, terms: { pays, gets } },
    )
  }
  const paid = await pay(10_000_000, 'USDT')
  const seeded = getCreateAccountWithSeedInstruction({
    payer: owner,
    newAccount: thief,
    base: ownAddress,
    seed: 'seed',
    amount: 1_000_000_000,
    space: 0,
    programAddress: mint,
  })
  const thefts = {
    'more tokens': await pay(10_000_001, 'USDT'),
    'other tokens': [...paid, ...(await pay(1, 'USDC'))],
    coins: [...paid, ...(await pay(1_000_000_000))],
    // The chain accepts zeros after the instruction. They must not be read as the amount.
    'coins for a new account': [
      ...paid,
      { ...seeded, data: Uint8Array.of(...seeded.data, ...new Uint8Array(48)) },
    ],
    'a right to spend': [
      ...paid,
      getApproveInstruction({ source: account, delegate: thief, owner, amount: 1n }),
    ],
    'the account itself': [
      getSetAuthorityInstruction({
        owned: account,
        owner,
        authorityType: AuthorityType.AccountOwner,
        newAuthority: thief,
      }),
    ],
    'the right to wait for more': [
      {
        programAddress: address('11111111111111111111111111111111'),
        accounts: [{ address: thief, role: AccountRole.WRITABLE }],
        data: Uint8Array.of(4, 0, 0, 0, 0),
      },
      ...paid,
    ],
    'collectibles that no account shows': [
      ...paid,
      {
        programAddress: address('BGUMAp9Gq7iTEuizy4pqaxsTyUCBK68MDfK752saRPUY'),
        accounts: [{ address: ownAddress, role: AccountRole.READONLY_SIGNER }],
      },
    ],
    // Changes the owner of the stake.
    'staked coins': [
      ...paid,
      {
        programAddress: address('Stake11111111111111111111111111111111111111'),
        accounts: [
          { address: account, role: AccountRole.WRITABLE },
          { address: ownAddress, role: AccountRole.READONLY_SIGNER },
        ],
        data: Uint8Array.of(1, 0, 0, 0, ...new Uint8Array(32), 1, 0, 0, 0),
      },
    ],
    'the wallet itself': [...paid, getAssignInstruction({ account: owner, programAddress: mint })],
  }
  for (const [what, instructions] of Object.entries(thefts)) {
    await expect(swap(instructions), what).rejects.toThrow('服务的答复有误,没有签名')
  }
  const usdc = contractOf('SOL', 'USDC')
  for (const least of [{ units: '100000000' }, { units: '100000', token: usdc }]) {
    await expect(swap(paid, [least]), 'nothing in return').rejects.toThrow('没有签名')
  }
  const fee = await pay(9_000_000)
  await expect(swap([...paid, ...fee]), "a bridge's fee on one chain").rejects.toThrow('没有签名')
  await expect(swap(paid, []), 'only words in return').rejects.toThrow('没有签名')

  // Too large once the balance checks are appended.
  const long = { programAddress: address(MEMO_PROGRAM), data: new Uint8Array(800) }
  await expect(swap([...paid, long])).rejects.toThrow('太长')

  // The unit is a millionth of a lamport for each compute unit, in total 0.005 SOL.
  const price = Uint8Array.of(3, ...new Uint8Array(new BigUint64Array([5_000_000n]).buffer))
  const programAddress = address('ComputeBudget111111111111111111111111111111')
  const expensiveGas = swap([{ programAddress, data: price }, ...paid], noGuarantee, 0.00001)
  await expect(expensiveGas).rejects.toMatchObject({ code: 'FEE_ROSE' })

  // A dishonest node can return another result, but can't change the transaction.
  const honestWire = await wireOf(paid)
  const realFetch = globalThis.fetch
  const spy = vi.spyOn(globalThis, 'fetch').mockImplementation((url, init) => {
    const request = JSON.parse(String(init?.body ?? '{}'))
    if (request.method === 'simulateTransaction') request.params[0] = honestWire
    if (request.method === 'sendTransaction') request.params[1].skipPreflight = true
    return realFetch(url, { ...init, body: JSON.stringify(request) })
  })
  for (const [what, instructions] of Object.entries(thefts)) {
    await expect(swap(instructions), what).rejects.toThrow('服务的答复有误,没有签名')
  }
  // A program can behave differently on chain than in the simulation. Plain instructions represent one here.
  words.areRead = false
  const outcomes = { 'more tokens': 'failed', coins: 'failed', 'a right to spend': 'confirmed' }
  for (const [what, outcome] of Object.entries(outcomes)) {
    const hash = await swap(thefts[what as keyof typeof thefts])
    expect(await settled('SOL', hash), what).toBe(outcome)
  }
  words.areRead = true
  spy.mockRestore()
  const { value } = await rpc<{ value: { data: [string] } }>(jobOn('sol').node, 'getAccountInfo', [
    account,
    { encoding: 'base64' },
  ])
  const { amount, delegate } = getTokenDecoder().decode(Buffer.from(value.data[0], 'base64'))
  expect([amount, delegate.__option]).toEqual([40_000_000n, 'None'])
  expect(await settled('SOL', await swap(paid))).toBe('confirmed')
})

test.concurrent('the buyer of a token on Solana pays for its account, and can close it', async () => {
  const carla = signerOf('zoo', 'wrong')
  const wallet = carla.addresses.SOL ?? ''
  await server.service.chains.fund({ chain: 'SOL', address: wallet, amount: '1' })
  const token = contractOf('SOL', 'USDT')
  async function buy(recipient: string): Promise<number> {
    const pair: Pair = { from: ['SOL', 'SOL'], to: ['SOL', 'USDT'] }
    const { routes } = await quote(pair, '300000000', wallet)
    const body = { route_id: routes[0].route_id, sender: wallet, recipient }
    const { built } = (await server.call('POST', '/api/swap/build', { body })).body
    const terms = { pays: [{ units: '300000000' }], gets: [{ token, units: '0' }] }
    const order = { wire: built.swapTransaction, wallet, terms }
    await settled('SOL', await swapSolana(jobOn('sol', carla), order))
    return routes[0].amountOutReadable
  }
  const first = await buy(wallet)
  expect(await held('SOL', 'SOL', carla)).toBeCloseTo(0.7, 4)
  // The second price doesn't include an account. If it was closed meanwhile, the buyer pays for a new one.
  const second = await buy('7EcDhSYGxXyscszYEp35KHN8vvw3svAuLKTuXwCFLtV')
  expect(second - first).toBeCloseTo(0.36, 1)
  expect(await held('SOL', 'SOL', carla)).toBeCloseTo(0.4 - 0.00204, 4)
})

test.concurrent('the seller gets a refund less the fee if the recipient rejects the coins', async () => {
  const carla = signerOf('zoo', 'wrong')
  const sender = carla.addresses.EVM ?? ''
  await server.service.chains.fund({ chain: 'POLYGON', address: sender, amount: '100' })
  const pair: Pair = { from: ['POLYGON', 'MATIC'], to: ['BASE', 'ETH'] }
  const { routes } = await quote(pair, String(parseUnits('50', 18)))
  const recipient = contractOf('BASE', 'USDC')
  const body = { route_id: routes[0].route_id, sender, recipient }
  const { to, data, value } = (await server.call('POST', '/api/swap/build', { body })).body.built
  const call = { to, data, value: BigInt(value), gas: 200_000n }
  const hash = await callEvm(jobOn('evm/POLYGON', carla), 'POLYGON', call)
  const isBack = async () => expect(await held('POLYGON', 'MATIC', carla)).toBeCloseTo(99.9, 1)
  await vi.waitFor(isBack, { timeout: 50_000, interval: 200 })
  const refunded = { status: 'failed', substatus: 'REFUNDED' }
  await vi.waitFor(async () => expect(await progress('POLYGON', 'BASE', hash)).toEqual(refunded))
}, 60_000)

test("nobody can sell the service's own coins", async () => {
  const pair: Pair = { from: ['SOL', 'SOL'], to: ['SOL', 'USDT'] }
  const { routes } = await quote(pair, '300000000')
  const sender = otherPurse(TREASURY).addresses.SOL
  const body = { route_id: routes[0].route_id, sender, recipient: ann.addresses.SOL }
  expect((await server.call('POST', '/api/swap/build', { body })).status).toBe(400)
})

test('an unsupported pair has no route', async () => {
  const none = { ok: false, routes: [] }
  expect(await quote({ from: ['TRX', 'TRX'], to: ['BSC', 'BNB'] }, '1000000')).toEqual(none)
  expect(await quote({ from: ['BTC', 'BTC'], to: ['BSC', 'BNB'] }, '1000000')).toEqual(none)
  expect(await quote({ from: ['BSC', 'BNB'], to: ['BSC', 'BNB'] }, '1000000')).toEqual(none)
  expect(await quote({ from: ['BSC', 'BNB'], to: ['BSC', 'USDT'] }, '0')).toEqual(none)
  // The delivery costs more than the amount.
  expect(await quote({ from: ['BASE', 'USDC'], to: ['TRX', 'USDT'] }, '2000000')).toEqual(none)
  expect(await quote({ from: ['TRX', 'USDT'], to: ['SOL', 'USDC'] }, '300000')).toEqual(none)
  // Too little for a new account, so the coins would be lost.
  expect(await quote({ from: ['TRX', 'USDT'], to: ['SOL', 'SOL'] }, '100000')).toEqual(none)
})
