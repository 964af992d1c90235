/*
 * Checks that a payment is not made twice by mistake when a node stays silent, refuses, relays
 * late or disagrees with the service, and that a deliberate repetition still goes through. The
 * tests pay through the command layer on test chains and replace `fetch` or `Date.now` where a
 * node, the service or the clock has to misbehave. They then compare hashes, error codes and the
 * records in the device's store. The chains, the balances and the records of user 1 carry over
 * from test to test, so the amounts differ to keep earlier payments from looking like duplicates.
 * The last tests skip the chains and work on the records of user 2 with made-up hashes.
 */
import { formatEther, keccak256, parseEther, parseTransaction, toHex } from 'viem'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { HOUR } from '../src/platform/durations'
import type { Job, Signed } from './chains/job'
import { rpc } from './chains/node'
import { keyPageFailure } from './failures'
import { type PaymentRecord, paymentsItem } from './paymentRecord'
import { friend, items, own, signer, testWallet, wallet } from './signing/testWallet'

/**
 * Assigned in `beforeAll`, so it can only be used inside tests and in functions that they call.
 */
let env: Awaited<ReturnType<typeof testWallet>>
beforeAll(async () => {
  env = await testWallet()
  await env.chains.fund({ chain: 'SOL', address: own.SOL, amount: '5' })
  await env.chains.fund({ chain: 'ETH', address: own.EVM, amount: '1' })
  // Funds four separate amounts instead of one sum, because a bitcoin payment spends whole coins
  // and payments made at the same time need different ones.
  for (const amount of ['0.04', '0.05', '0.06', '0.07']) {
    await env.chains.fund({ chain: 'BTC', address: own.BTC, amount })
  }
})
afterAll(() => env.chains.end())
// Puts back the real `fetch` and clock even if a test fails halfway; otherwise the next test would
// run against the wrong responses.
afterEach(() => vi.restoreAllMocks())

/**
 * Reads the store anew on every call, so that polling sees what the page writes in the background.
 * A missing item counts as an empty list.
 */
const records = (): PaymentRecord[] => JSON.parse(items.get(paymentsItem(1)) ?? '[]')
const recordOf = (hash: string) => records().find((record) => record.hash === hash)

// While sending and lookup are both cut off, the page cannot know whether the transaction arrived,
// so a retry has to return the same hash without a new signature. Once the node refuses it,
// signing again is allowed.
test('a payment without a response is signed again only after a refusal', async () => {
  const realFetch = globalThis.fetch
  let refusal: object | null = null
  const sign = vi.spyOn(signer, 'ecdsa')
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const body = String(init?.body)
    const isSendOrLookup = /eth_sendRawTransaction|eth_getTransactionByHash/.test(body)
    // Lets through everything but sending and looking up on the test chains, so that the nonce and
    // the fees are still real.
    if (!isSendOrLookup || !String(url).startsWith(env.chains.url)) return realFetch(url, init)
    if (!refusal) throw new Error('cut off')
    // After the refusal, a lookup also says that the node does not know the transaction.
    return Response.json(body.includes('sendRaw') ? refusal : { result: null })
  })
  const pay = () => env.pay('ETH', 'ETH', friend.EVM, '0.02')
  const hash = await pay()
  expect(await pay()).toBe(hash)
  expect(recordOf(hash)?.state).toBe('signed')
  expect(sign).toHaveBeenCalledTimes(1)

  refusal = { error: { message: 'fee too low' } }
  await expect(pay()).rejects.toThrow('fee too low')
  // One signature for the first two calls together and one for the third, which is refused as
  // well.
  expect(sign).toHaveBeenCalledTimes(2)
  expect(recordOf(hash)?.state).toBe('refused')
})

/** Pays through a node that refuses the payment but relays it. */
async function payThroughRelayingNode(pay: () => Promise<string>) {
  // Returns the hash of a transaction that the page believes to be refused but that is confirmed
  // on the chain. It restores all mocks, so a caller has to install its own afterwards.
  const realFetch = globalThis.fetch
  let transaction: unknown[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if (!String(init?.body).includes('eth_sendRaw')) return realFetch(url, init)
    // Keeps the signed transaction, because the page gets nothing but an error and the function
    // has to broadcast it itself.
    transaction = JSON.parse(String(init?.body)).params
    return Response.json({ error: { message: 'busy' } })
  })
  await expect(pay()).rejects.toThrow('busy')
  // Has to come before the broadcast below, which would otherwise get the "busy" response too.
  vi.restoreAllMocks()
  const hash = await rpc<string>(env.nodes.evm('ETH'), 'eth_sendRawTransaction', transaction)
  await env.chains.settled('ETH', hash)
  return hash
}

test('asks before repeating a payment that a node refused but relayed', async () => {
  const pay = (again?: true) => env.pay('ETH', 'ETH', friend.EVM, '0.021', { again })
  const hash = await payThroughRelayingNode(pay)
  // Read before the clock is replaced: a mock that called `Date.now` itself would recurse without
  // end.
  const later = Date.now() + HOUR
  vi.spyOn(Date, 'now').mockImplementation(() => later)
  await expect(pay()).rejects.toMatchObject({ code: 'PAID_BEFORE' })
  vi.restoreAllMocks()
  // With the clock back, the same call finds the relayed payment and returns its hash instead of
  // asking.
  expect(await pay()).toBe(hash)
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  // Only the explicit `again` leads to a second transaction.
  const next = await pay(true)
  expect(next).not.toBe(hash)
  await env.chains.settled('ETH', next)
})

test('asks before paying another amount after a refused payment got confirmed', async () => {
  await payThroughRelayingNode(() => env.pay('ETH', 'ETH', friend.EVM, '0.0211'))
  // The lower-case address checks that the recipient is recognized regardless of the spelling. The
  // amount differs from the first payment, 0.0212 instead of 0.0211, so this is not a plain
  // repetition.
  const pay = () => env.pay('ETH', 'ETH', friend.EVM.toLowerCase(), '0.0212')
  await expect(pay()).rejects.toMatchObject({ code: 'OTHER_ARRIVED' })
  // The same call goes through the second time, so the question about the other payment does not
  // block the user for good.
  await env.chains.settled('ETH', await pay())
})

// The record passes through three stages: no response, then a refusal of the background retry,
// then a confirmation that the page has not caused. The last stage must win over the stored
// "refused".
test('returns a payment that was sent, then refused, then confirmed', async () => {
  const realFetch = globalThis.fetch
  let transaction: unknown[] = []
  let response: object | null = null
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const body = String(init?.body)
    if (!/eth_sendRaw|eth_getTransactionByHash/.test(body)) return realFetch(url, init)
    if (body.includes('eth_sendRaw')) transaction = JSON.parse(body).params
    // Until `response` is set, neither sending nor lookup gets an answer, and `pay` still returns
    // the hash.
    if (!response) throw new Error('cut off')
    return Response.json(body.includes('eth_sendRaw') ? response : { result: null })
  })
  const pay = (amount: string) => env.pay('ETH', 'ETH', friend.EVM, amount)
  const hash = await pay('0.0215')
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  response = { error: { message: 'busy' } }
  // Nothing calls `pay` here; the page's own retry meets the refusal, which is why this waits
  // longer than the other polls.
  await expect.poll(() => recordOf(hash)?.state, { timeout: 9000 }).toBe('refused')
  vi.restoreAllMocks()
  await env.chains.settled(
    'ETH',
    await rpc(env.nodes.evm('ETH'), 'eth_sendRawTransaction', transaction),
  )
  expect(await pay('0.0215')).toBe(hash)
})

test('returns the confirmed payment after the app had shown it as failed', async () => {
  const pay = () => env.pay('ETH', 'ETH', friend.EVM, '0.0217')
  const hash = await pay()
  await env.chains.settled('ETH', hash)
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  // Reports a failure although the chain has confirmed the payment, so the user may well try
  // again.
  await env.commands.paymentSeen({ userId: 1, hash, outcome: 'failed' })
  const later = Date.now() + 5 * HOUR
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => later)
  await expect(pay(), 'the user is asked after some hours').rejects.toMatchObject({
    code: 'PAID_BEFORE',
  })
  clock.mockRestore()
  expect(await pay()).toBe(hash)
  await env.chains.settled('ETH', await pay()) // the user now knows about the first one
})

// The service reports a confirmation and the nonce moves on, but the node itself does not have the
// transaction. That is not enough proof to pay again without asking.
test('asks before repeating a payment that only the service calls confirmed', async () => {
  const realFetch = globalThis.fetch
  const node = env.nodes.evm('ETH')
  // Taken from the real node before the mock, as the base for the simulated nonce.
  const count = Number(await rpc(node, 'eth_getTransactionCount', [own.EVM, 'latest']))
  const transactions: string[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if (String(url).includes('/tx/status')) return Response.json({ status: 'confirmed' })
    const { method, params } = JSON.parse(String(init?.body))
    // Collects the transaction without passing it on. `push` returns the new length, which serves
    // as a made-up result.
    if (method === 'eth_sendRawTransaction')
      return Response.json({ result: transactions.push(params[0]) })
    if (method !== 'eth_getTransactionCount') return realFetch(url, init)
    // Pretends that the collected transactions are confirmed: with a real count of 7, the page
    // sees 8 after the first one. The second payment therefore does not compete with the first.
    return Response.json({ result: toHex(count + transactions.length) })
  })
  const pay = (again?: true) => env.pay('ETH', 'ETH', `0x${'5'.repeat(40)}`, '0.022', { again })
  const hash = await pay()
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  await expect(pay()).rejects.toMatchObject({ code: 'PAID_BEFORE' })
  await pay(true)
  vi.restoreAllMocks()
  expect(transactions).toHaveLength(2)
  // Both collected transactions turn out to be valid, so a wrong repetition would really have cost
  // the money twice. They are sent in the order of their nonces, each after the previous one is
  // settled.
  for (const transaction of transactions) {
    const sent = await rpc<string>(node, 'eth_sendRawTransaction', [transaction])
    expect(await env.chains.settled('ETH', sent)).toMatchObject({ status: 'confirmed' })
  }
})

test.each(['SOL', 'TRX'] as const)(
  'asks before repeating a payment on %s that only the service calls failed',
  async (chain) => {
    await env.chains.fund({ chain, address: own[chain], amount: '9' })
    const realFetch = globalThis.fetch
    vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
      // Only the service claims a failure; the payment itself goes to the real node and may be
      // confirmed there.
      if (String(url).includes('/tx/status')) return Response.json({ status: 'failed' })
      return realFetch(url, init)
    })
    const start = Date.now()
    const pay = () => env.pay(chain, chain, friend[chain], '1.5')
    const hash = await pay()
    await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
    vi.spyOn(Date, 'now').mockImplementation(() => start + 2 * HOUR) // the transaction has expired
    await expect(pay()).rejects.toMatchObject({ code: 'PAID_BEFORE' })
  },
)

// The service claims that a second payment took the place of the first, and the nonce fits the
// claim. The first could still be confirmed, so repeating it needs a question.
test('asks before repeating a payment that only the service calls replaced', async () => {
  const node = env.nodes.evm('ETH')
  const count = await rpc(node, 'eth_getTransactionCount', [own.EVM, 'latest'])
  const realFetch = globalThis.fetch
  const transactions: string[] = []
  let arrived = 'none'
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const path = String(url)
    if (path.includes('/tx/status')) {
      // A status is "confirmed" only for the hash in `arrived`. Before the second payment that is
      // "none", so the service reports a failure.
      return Response.json({ status: path.includes(arrived) ? 'confirmed' : 'failed' })
    }
    const { method, params } = JSON.parse(String(init?.body))
    if (method === 'eth_sendRawTransaction')
      return Response.json({ result: transactions.push(params[0]) })
    if (method === 'eth_getTransactionByHash') return Response.json({ result: null })
    if (method !== 'eth_getTransactionCount') return realFetch(url, init)
    // Rises by one as soon as the second payment has its hash, as if that payment had used up the
    // nonce.
    return Response.json({ result: arrived === 'none' ? count : toHex(Number(count) + 1) })
  })
  const pay = (amount: string) => env.pay('ETH', 'ETH', friend.EVM, amount)
  const first = await pay('0.0231')
  arrived = await pay('0.0232')
  await expect.poll(() => recordOf(first), { timeout: 5000 }).toMatchObject({ told: true })
  await expect(pay('0.0231')).rejects.toMatchObject({ code: 'PAID_BEFORE' })
  vi.restoreAllMocks()
  // The real node still accepts the supposedly replaced payment, which shows that the claim was
  // wrong.
  await env.chains.settled('ETH', await rpc(node, 'eth_sendRawTransaction', [transactions[0]]))
})

test('a retry spends the same bitcoin as a payment that is pending for weeks', async () => {
  const realFetch = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if (String(url).includes('/tx/status')) return Response.json({ status: 'confirmed' })
    // Answers broadcasts without passing them on, so the coins stay unspent on the chain although
    // the service says "confirmed".
    return init?.method === 'POST' ? new Response('taken') : realFetch(url, init)
  })
  const pay = () => env.pay('BTC', 'BTC', friend.BTC, '0.011')
  const first = await pay()
  await expect.poll(() => recordOf(first), { timeout: 5000 }).toMatchObject({ told: true })
  await env.chains.fund({ chain: 'BTC', address: own.BTC, amount: '0.9' }) // would be spent first
  const later = Date.now() + 15 * 24 * HOUR
  vi.spyOn(Date, 'now').mockImplementation(() => later)
  const second = recordOf(await pay())
  // With the same coins, at most one of the two transactions can be confirmed, however late the
  // first one turns up.
  expect(second?.takes, 'only one of them can be confirmed').toEqual(recordOf(first)?.takes)
})

/** Replaces the node's response if `answerTo` returns one. */
function mockNode(answerTo: (method: string, params: unknown[]) => unknown) {
  const realFetch = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    // Only EVM requests are parsed. For others, `method` stays undefined and the real `fetch`
    // answers.
    const { method, params } = String(url).includes('/evm/') ? JSON.parse(String(init?.body)) : {}
    const result = method && answerTo(method, params)
    // Any falsy answer means "not mocked", so that callers can write their conditions with `&&`.
    // An intended result of 0 or false would therefore go to the real node.
    return result ? Response.json({ result }) : realFetch(url, init)
  })
}

test('a failure contains the fee to keep back on chains with expensive transfers', async () => {
  const all = parseEther(await env.chains.amount(own.EVM, 'ETH', 'ETH'))
  // Pays the whole balance minus `fee` and passes the same number as the expected fee.
  const payAllExcept = (fee: number) =>
    env.pay('ETH', 'ETH', friend.EVM, formatEther(all - parseEther(String(fee))), { fee })
  const oracle = '0x420000000000000000000000000000000000000F'
  mockNode((method, [call]) => {
    if (method === 'eth_estimateGas') return toHex(120_000)
    // Adds 0.001 to the cost of a transfer, as a 32-byte word like the result of a contract call.
    // Keeping back 0.0002 is then too little.
    return (
      method === 'eth_call' &&
      Object(call).to === oracle &&
      toHex(parseEther('0.001'), { size: 32 })
    )
  })
  const failure = await payAllExcept(0.0002).catch((error: unknown) => error)
  const { code, facts } = keyPageFailure(failure)
  expect(code).toBe('TOO_LITTLE')
  // The reported fee has to cover the oracle's 0.001 and the gas on top, or the retry with it
  // would fail again.
  expect(facts.fee).toBeGreaterThan(0.001)
  await env.chains.settled('ETH', await payAllExcept(facts.fee ?? 0))
  // The test has emptied the account, and later ones need the balance.
  await env.chains.fund({ chain: 'ETH', address: own.EVM, amount: '1' })
})

test('replaces a stuck payment with a higher fee, so that only one can be confirmed', async () => {
  const transactions: string[] = []
  // Collects the transactions so that none is confirmed and all three attempts stay replaceable.
  mockNode(
    (method, [transaction]) =>
      method === 'eth_sendRawTransaction' && transactions.push(`${transaction}`),
  )
  const pay = (again?: 'instead') => env.pay('ETH', 'ETH', friend.EVM, '0.03', { again })
  await pay()
  await pay('instead')
  await pay('instead')
  vi.restoreAllMocks()
  const [first, second, third] = transactions.map((transaction) =>
    parseTransaction(transaction as `0x${string}`),
  )
  // Compares neighbours, because the third payment has to outbid the second and not just the
  // first.
  for (const [previous, next] of [
    [first, second],
    [second, third],
  ]) {
    expect(next?.nonce).toBe(previous?.nonce)
    for (const price of ['maxFeePerGas', 'maxPriorityFeePerGas'] as const) {
      // Nodes commonly accept a replacement only if both prices rise by at least a tenth. After
      // 20, a price of 21 would be rejected and one above 22 is enough.
      expect(Number(next?.[price])).toBeGreaterThan(Number(previous?.[price]) * 1.1)
    }
  }
  const send = (transaction = '') =>
    rpc<string>(env.nodes.evm('ETH'), 'eth_sendRawTransaction', [transaction])
  await send(transactions[0])
  await env.chains.settled('ETH', await send(transactions[1]))
  // The hash of a transaction is the Keccak hash of its signed bytes, so the first one can be
  // looked up although the mock returned no real hash.
  expect(await env.chains.status('ETH', keccak256(transactions[0] as `0x${string}`))).toMatchObject(
    {
      confirmations: 0,
    },
  )
  // There is nothing left to replace once a transaction with this nonce is confirmed.
  await expect(pay('instead')).rejects.toThrow('已经上链')
})

test('pays two equal orders at once only once, and different ones separately', async () => {
  for (const [chain, to] of [
    ['ETH', friend.EVM],
    ['SOL', friend.SOL],
    ['BTC', friend.BTC],
  ] as const) {
    const pay = (amount: string) => env.pay(chain, chain, to, amount)
    const twice = await Promise.allSettled([pay('0.0311'), pay('0.0311')])
    // Keeps only the reasons of the rejected calls, so the next line also proves that exactly one
    // of the two went through.
    const failed = twice.flatMap((result) => (result.status === 'rejected' ? result.reason : []))
    expect(failed).toMatchObject([{ code: 'PAID_BEFORE' }])
    // Both can only be confirmed if they do not share a nonce or a coin, even though they start at
    // the same moment.
    for (const hash of await Promise.all([pay('0.0312'), pay('0.0313')])) {
      expect((await env.chains.settled(chain, hash)).status).toBe('confirmed')
    }
  }
})

/** Starts a new page that only shares the device's storage. */
async function newPage() {
  // Clears the module cache, so that the imports below start with empty memory while `items` keeps
  // its content. They have to be dynamic and come after this line. Pages created earlier keep
  // running.
  vi.resetModules()
  const { signingCommands } = await import('./signing/commands')
  const { startRun } = await import('./host')
  const commands = signingCommands(async () => env.signer, { nodes: env.nodes })
  type Options = Partial<Parameters<typeof commands.send>[0]>
  const pay = async (amount: string, options?: Options) => {
    const payment = { ...wallet, chain: 'SOL', token: 'SOL', to: friend.SOL, amount, fee: 1 }
    return (await commands.send({ ...payment, ...options }, startRun('send'))).txHash
  }
  const payAsSite = async (order?: string) => {
    const call = {
      ...wallet,
      chain: 'ETH',
      to: friend.EVM,
      value: '1',
      terms: { pays: [{ units: '1' }] },
    }
    return (await commands.evmCall({ ...call, fee: 1, order }, startRun('evmCall'))).txHash
  }
  // The result is itself the function that pays, with the other commands attached.
  return Object.assign(pay, { sendOn: commands.sendOn, payAsSite })
}

test('returns the first payment if a site repeats its request without a response', async () => {
  const hash = await (await newPage()).payAsSite()
  // A copy of the store from before the app learned the hash. Writing it back later simulates a
  // page that was closed at that moment.
  const savedItems = new Map(items)
  await env.chains.settled('ETH', hash)
  for (const [key, value] of savedItems) items.set(key, value)
  const page = await newPage()
  expect(await page.payAsSite()).toBe(hash)
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  expect(await page.payAsSite(), 'a site may repeat a payment on purpose').not.toBe(hash)
})

test('does not ask before repeating a confirmed swap', async () => {
  const hash = await (await newPage()).payAsSite('swap')
  await env.chains.settled('ETH', hash)
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  // Even a new page does not ask, unlike for a plain payment. The name "swap" does not make the
  // order unique either.
  expect(await (await newPage()).payAsSite('swap')).not.toBe(hash)
})

test('resends a payment that was interrupted before the app got its hash', async () => {
  const received = async () => Number(await env.chains.amount(friend.SOL, 'SOL', 'SOL'))
  const before = await received()
  const pay = await newPage()
  const first = await pay('0.5')
  const savedItems = new Map(items)
  await env.chains.settled('SOL', first)
  // Written as "0.50" to check that amounts are compared by value; further down, the same spelling
  // finds the payment of "0.5".
  const second = await pay('0.50', { again: true }) // after a confirmed payment, the user may want another one
  expect(second).not.toBe(first)
  await expect.poll(() => recordOf(second), { timeout: 5000 }).toMatchObject({ told: true })

  for (const [key, value] of savedItems) items.set(key, value)
  const third = await (await newPage())('0.7')
  expect(third).not.toBe(first)
  // The page before has changed the store, so it has to be reset again for the next case.
  for (const [key, value] of savedItems) items.set(key, value)
  const realFetch = globalThis.fetch
  // As long as the service says "pending", the page resends and returns the first payment; without
  // this, it would see the confirmation and ask.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) =>
    String(url).includes('/tx/status')
      ? Response.json({ status: 'pending' })
      : realFetch(url, init),
  )
  expect(await (await newPage())('0.50')).toBe(first)
  vi.restoreAllMocks()
  for (const [key, value] of savedItems) items.set(key, value)
  const page = await newPage()
  await expect(page('0.50'), 'the payment is confirmed').rejects.toMatchObject({
    code: 'PAID_BEFORE',
  })
  for (const hash of [second, third]) await env.chains.settled('SOL', hash)
  // 0.5 + 0.5 + 0.7 = 1.7: the resent first payment has arrived only once.
  expect((await received()) - before).toBeCloseTo(1.7)
})

test('the next start sends a payment that no node has', async () => {
  const realFetch = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    // Cuts off the status lookup too, so the page gets no sign of whether the payment arrived.
    if (/sendTransaction|getSignatureStatuses/.test(String(init?.body))) throw new Error('cut off')
    return realFetch(url, init)
  })
  const hash = await (await newPage())('0.3')
  vi.restoreAllMocks()
  const page = await newPage()
  await page.sendOn({ userId: 1, hash })
  // Earlier than the retry of the first page, which is still running in this test.
  await expect.poll(() => recordOf(hash), { timeout: 1500 }).toMatchObject({ state: 'sent' })
  await env.chains.settled('SOL', hash)
  await expect(page('0.3')).rejects.toMatchObject({ code: 'PAID_BEFORE' })
})

test('never pays a named order twice', async () => {
  const pay = await newPage()
  const hash = await pay('0.1', { order: 'packet 12' })
  expect(recordOf(hash)).toMatchObject({
    order: 'packet 12',
    about: { symbol: 'SOL', to: friend.SOL, amount: '0.1' },
    ...{ chain: 'SOL', from: own.SOL, state: 'sent' },
  })
  expect(await pay('0.1', { order: 'packet 12' })).toBe(hash)
  await env.chains.settled('SOL', hash)
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  expect(await (await newPage())('0.1', { order: 'packet 12' })).toBe(hash)
  // The same amount to the same recipient is a new payment, because the name of the order decides.
  expect(await pay('0.1', { order: 'packet 13' })).not.toBe(hash)
})

test('asks before repeating a confirmed payment only within hours after a restart', async () => {
  const chains = ['ETH', 'TRX', 'SOL', 'SUI', 'BTC'] as const
  type Pay = Awaited<ReturnType<typeof newPage>>
  const payOnAll = (pay: Pay, amount: string) =>
    Promise.all(
      chains.map(async (chain) => {
        const to = friend[chain === 'ETH' ? 'EVM' : chain]
        const hash = await pay(amount, { chain, token: chain, to })
        await env.chains.settled(chain, hash)
        await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
        return hash
      }),
    )
  for (const chain of chains) {
    const address = own[chain === 'ETH' ? 'EVM' : chain]
    // Enough for the four rounds on each chain: 0.9 + 0.9 + 0.91 + 0.9 = 3.61 plus fees.
    await env.chains.fund({ chain, address, amount: '7' })
  }
  const pay = await newPage()
  const hashes = [...(await payOnAll(pay, '0.9')), ...(await payOnAll(pay, '0.9'))]
  // Two rounds on five chains give ten different hashes: the page that made the payments repeats
  // them without asking.
  expect(new Set(hashes).size).toBe(10)

  const page = await newPage()
  for (const chain of chains) {
    const to = friend[chain === 'ETH' ? 'EVM' : chain]
    await expect(page('0.9', { chain, token: chain, to })).rejects.toMatchObject({
      code: 'PAID_BEFORE',
      facts: { paid: { to, amount: '0.9', symbol: chain, became: 'arrived' } },
    })
  }
  await payOnAll(page, '0.91')
  // Four hours later the question is gone, whereas a payment that the app had shown as failed
  // still raises it after five.
  const later = Date.now() + 4 * HOUR
  vi.spyOn(Date, 'now').mockImplementation(() => later)
  await payOnAll(page, '0.9')
})

test('does not ask after a restart if the user has seen the payment confirmed', async () => {
  const hash = await (await newPage())('0.92')
  await env.chains.settled('SOL', hash)
  // The later "confirmed" has to prevail over this wrong report.
  await env.commands.paymentSeen({ userId: 1, hash, outcome: 'failed' })
  await env.commands.paymentSeen({ userId: 1, hash, outcome: 'confirmed' })
  expect(await (await newPage())('0.92')).not.toBe(hash)
})

/** A browser window, which only shares the storage with others. */
async function newWindow() {
  // Gives the window its own copy of the module, so that two windows can only learn of each
  // other's records through the store.
  vi.resetModules()
  const { findDuplicate, updateRecord, paymentHistory, acknowledge } = await import('./payments')
  const node = 'http://node'
  const historyOf = (name: string) =>
    paymentHistory<string>({ node, userId: 2, order: { name } } as Job, 'SOL', friend.SOL)
  return {
    historyOf,
    findNamed: async (name: string) => (await findDuplicate(node, 2, { name, isOnce: true }))?.hash,
    findRepeated: async (name: string) => (await findDuplicate(node, 2, { name }))?.hash,
    acknowledge: (hash: string) => acknowledge(node, 2, hash),
    setState: (hash: string, state: PaymentRecord['state']) => updateRecord(2, hash, { state }),
    // Only stores a record; nothing is signed or sent. By default a payment has its own name and
    // takes only itself, so it conflicts with no other unless `takes` says so.
    sign: async (hash: string, name = hash, until?: number, takes = [hash]) =>
      (await historyOf(name)).record({
        ...({ family: 'SOL', hash } as Signed),
        slot: hash,
        takes,
        until,
      }),
  }
}

/** The node and the service report only these payments as confirmed. */
function mockConfirmed(hashes: Set<string>) {
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    // Requests to the service have the hash in the URL, those to the node have it in the body. The
    // base makes relative URLs parse as well.
    const { hash } = Object.fromEntries(new URL(String(url), 'http://service').searchParams)
    if (hash) return Response.json({ status: hashes.has(hash) ? 'confirmed' : 'pending' })
    const [[signature]] = JSON.parse(String(init?.body)).params
    const value = [hashes.has(signature) ? { confirmationStatus: 'confirmed' } : null]
    return Response.json({ result: { value } })
  })
}

test('two browser windows share their records', async () => {
  const [first, second] = [await newWindow(), await newWindow()]
  await first.sign('a')
  await second.sign('b')
  await first.sign('c')
  // Each window sees the records of the other, none overwritten. They are sorted because the order
  // does not matter here.
  expect((await second.historyOf('')).all.map(({ hash }) => hash).sort()).toEqual(['a', 'b', 'c'])

  // The expired payment could still be confirmed, but the latest one counts.
  await first.sign('over', 'rent', 1)
  await second.sign('new', 'rent', Date.now() + 60_000)
  expect(await (await first.historyOf('rent')).findPending()).toMatchObject({ hash: 'new' })

  await first.sign('by one wallet', '[1,"lunch"]')
  const otherWallet = await second.historyOf('[2,"lunch"]')
  expect(await otherWallet.findPending(), 'wallets with the same address').toMatchObject({
    hash: 'by one wallet',
  })
})

test('a replaced payment does not count as paid', async () => {
  const page = await newWindow()
  // Both records take "nonce 5", so a confirmation of one rules out the other.
  await page.sign('lost', 'packet', undefined, ['nonce 5'])
  await page.sign('rival', 'lunch', undefined, ['nonce 5'])
  mockConfirmed(new Set(['lost']))
  expect(await page.findNamed('packet')).toBe('lost')
  mockConfirmed(new Set(['rival']))
  expect(await page.findNamed('packet')).toBeUndefined()
  // Expired at millisecond 1 and not confirmed by anyone, so it no longer blocks the order.
  await page.sign('late', 'gift', 1)
  expect(await page.findNamed('gift'), 'the payment has expired').toBeUndefined()
})

test('returns a refused payment that got confirmed instead of its replacement', async () => {
  const page = await newWindow()
  for (const name of ['packet 9', 'tea']) {
    // Both attempts take the same thing, so only one of them can be confirmed. The states suggest
    // the second, but the chain decides for the first.
    for (const position of ['first', 'second'])
      await page.sign(`${position} ${name}`, name, undefined, [name])
    await page.setState(`first ${name}`, 'refused')
    await page.setState(`second ${name}`, 'sent')
  }
  mockConfirmed(new Set())
  // Only the tea's replacement is acknowledged, which must not hide that the first attempt got
  // confirmed.
  await page.acknowledge('second tea')
  mockConfirmed(new Set(['first packet 9', 'first tea']))
  expect(await page.findNamed('packet 9')).toBe('first packet 9')
  expect(await page.findRepeated('tea')).toBe('first tea')
})

test('keeps all records that can still be confirmed', async () => {
  const page = await newWindow()
  mockConfirmed(new Set(['n1', 'n3']))
  for (let count = 0; count < 24; count += 1) await page.sign(`n${count}`)
  await page.acknowledge('n23')
  const remaining = (await page.historyOf('')).all.map(({ hash }) => hash)
  // Of the five oldest records, the confirmed n1 and n3 are gone. The pending n0, n2 and n4 stay
  // despite their age, because forgetting them could lead to a second payment.
  expect(remaining.filter((hash) => /^n[0-4]$/.test(hash))).toEqual(['n0', 'n2', 'n4'])
  expect(await (await page.historyOf('n0')).findPending()).toMatchObject({ hash: 'n0' })
})
