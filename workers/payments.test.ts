import { formatEther, keccak256, parseEther, parseTransaction, toHex } from 'viem'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { HOUR } from '../src/platform/durations'
import type { Job, Signed } from './chains/job'
import { rpc } from './chains/node'
import { keyPageFailure } from './failures'
import { type PaymentRecord, paymentsItem } from './paymentRecord'
import { friend, items, own, signer, testWallet, wallet } from './signing/testWallet'

let on: Awaited<ReturnType<typeof testWallet>>
beforeAll(async () => {
  on = await testWallet()
  await on.chains.fund({ chain: 'SOL', address: own.SOL, amount: '5' })
  await on.chains.fund({ chain: 'ETH', address: own.EVM, amount: '1' })
  for (const amount of ['0.04', '0.05', '0.06', '0.07']) {
    await on.chains.fund({ chain: 'BTC', address: own.BTC, amount })
  }
})
afterAll(() => on.chains.end())
afterEach(() => vi.restoreAllMocks())

const records = (): PaymentRecord[] => JSON.parse(items.get(paymentsItem(1)) ?? '[]')
const recordOf = (hash: string) => records().find((one) => one.hash === hash)

test('a payment without a response is signed again only after a refusal', async () => {
  const reach = globalThis.fetch
  let refusal: object | null = null
  const sign = vi.spyOn(signer, 'ecdsa')
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const body = String(init?.body)
    const isAboutIt = /eth_sendRawTransaction|eth_getTransactionByHash/.test(body)
    if (!isAboutIt || !String(url).startsWith(on.chains.url)) return reach(url, init)
    if (!refusal) throw new Error('cut off')
    return Response.json(body.includes('sendRaw') ? refusal : { result: null })
  })
  const pay = () => on.pay('ETH', 'ETH', friend.EVM, '0.02')
  const hash = await pay()
  expect(await pay()).toBe(hash)
  expect(recordOf(hash)?.state).toBe('signed')
  expect(sign).toHaveBeenCalledTimes(1)

  refusal = { error: { message: 'fee too low' } }
  await expect(pay()).rejects.toThrow('fee too low')
  expect(sign).toHaveBeenCalledTimes(2)
  expect(recordOf(hash)?.state).toBe('refused')
})

/** A node says no to a payment, and passes it on. */
async function refusedAndMade(pay: () => Promise<string>) {
  const reach = globalThis.fetch
  let kept: unknown[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if (!String(init?.body).includes('eth_sendRaw')) return reach(url, init)
    kept = JSON.parse(String(init?.body)).params
    return Response.json({ error: { message: 'busy' } })
  })
  await expect(pay()).rejects.toThrow('busy')
  vi.restoreAllMocks()
  const hash = await rpc<string>(on.nodes.evm('ETH'), 'eth_sendRawTransaction', kept)
  await on.chains.settled('ETH', hash)
  return hash
}

test('asks before repeating a payment that a node refused but relayed', async () => {
  const pay = (again?: true) => on.pay('ETH', 'ETH', friend.EVM, '0.021', { again })
  const hash = await refusedAndMade(pay)
  const later = Date.now() + HOUR
  vi.spyOn(Date, 'now').mockImplementation(() => later)
  await expect(pay()).rejects.toMatchObject({ code: 'PAID_BEFORE' })
  vi.restoreAllMocks()
  expect(await pay()).toBe(hash)
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  const next = await pay(true)
  expect(next).not.toBe(hash)
  await on.chains.settled('ETH', next)
})

test('asks before paying another amount after a refused payment got confirmed', async () => {
  await refusedAndMade(() => on.pay('ETH', 'ETH', friend.EVM, '0.0211'))
  const pay = () => on.pay('ETH', 'ETH', friend.EVM.toLowerCase(), '0.0212')
  await expect(pay()).rejects.toMatchObject({ code: 'OTHER_ARRIVED' })
  await on.chains.settled('ETH', await pay())
})

test('returns a payment that was sent, then refused, then confirmed', async () => {
  const reach = globalThis.fetch
  let kept: unknown[] = []
  let answer: object | null = null
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const body = String(init?.body)
    if (!/eth_sendRaw|eth_getTransactionByHash/.test(body)) return reach(url, init)
    if (body.includes('eth_sendRaw')) kept = JSON.parse(body).params
    if (!answer) throw new Error('cut off')
    return Response.json(body.includes('eth_sendRaw') ? answer : { result: null })
  })
  const pay = (amount: string) => on.pay('ETH', 'ETH', friend.EVM, amount)
  const hash = await pay('0.0215')
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  answer = { error: { message: 'busy' } }
  await expect.poll(() => recordOf(hash)?.state, { timeout: 9000 }).toBe('refused')
  vi.restoreAllMocks()
  await on.chains.settled('ETH', await rpc(on.nodes.evm('ETH'), 'eth_sendRawTransaction', kept))
  expect(await pay('0.0215')).toBe(hash)
})

test('returns the confirmed payment after the app had shown it as failed', async () => {
  const pay = () => on.pay('ETH', 'ETH', friend.EVM, '0.0217')
  const hash = await pay()
  await on.chains.settled('ETH', hash)
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  await on.commands.paymentSeen({ userId: 1, hash, outcome: 'failed' })
  const later = Date.now() + 5 * HOUR
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => later)
  await expect(pay(), 'who comes later is asked').rejects.toMatchObject({ code: 'PAID_BEFORE' })
  clock.mockRestore()
  expect(await pay()).toBe(hash)
  await on.chains.settled('ETH', await pay()) // now they know
})

test('asks before repeating a payment that only the service calls confirmed', async () => {
  const reach = globalThis.fetch
  const node = on.nodes.evm('ETH')
  const count = Number(await rpc(node, 'eth_getTransactionCount', [own.EVM, 'latest']))
  const kept: string[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if (String(url).includes('/tx/status')) return Response.json({ status: 'confirmed' })
    const { method, params } = JSON.parse(String(init?.body))
    if (method === 'eth_sendRawTransaction') return Response.json({ result: kept.push(params[0]) })
    if (method !== 'eth_getTransactionCount') return reach(url, init)
    return Response.json({ result: toHex(count + kept.length) })
  })
  const pay = (again?: true) => on.pay('ETH', 'ETH', `0x${'5'.repeat(40)}`, '0.022', { again })
  const hash = await pay()
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  await expect(pay()).rejects.toMatchObject({ code: 'PAID_BEFORE' })
  await pay(true)
  vi.restoreAllMocks()
  expect(kept).toHaveLength(2)
  for (const transaction of kept) {
    const sent = await rpc<string>(node, 'eth_sendRawTransaction', [transaction])
    expect(await on.chains.settled('ETH', sent)).toMatchObject({ status: 'confirmed' })
  }
})

test.each(['SOL', 'TRX'] as const)(
  'asks before repeating a payment on %s that only the service calls failed',
  async (chain) => {
    await on.chains.fund({ chain, address: own[chain], amount: '9' })
    const reach = globalThis.fetch
    vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
      if (String(url).includes('/tx/status')) return Response.json({ status: 'failed' })
      return reach(url, init)
    })
    const start = Date.now()
    const pay = () => on.pay(chain, chain, friend[chain], '1.5')
    const hash = await pay()
    await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
    vi.spyOn(Date, 'now').mockImplementation(() => start + 2 * HOUR) // nobody takes the first any more
    await expect(pay()).rejects.toMatchObject({ code: 'PAID_BEFORE' })
  },
)

test('asks before repeating a payment that only the service calls replaced', async () => {
  const node = on.nodes.evm('ETH')
  const count = await rpc(node, 'eth_getTransactionCount', [own.EVM, 'latest'])
  const reach = globalThis.fetch
  const kept: string[] = []
  let arrived = 'none'
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const path = String(url)
    if (path.includes('/tx/status')) {
      return Response.json({ status: path.includes(arrived) ? 'confirmed' : 'failed' })
    }
    const { method, params } = JSON.parse(String(init?.body))
    if (method === 'eth_sendRawTransaction') return Response.json({ result: kept.push(params[0]) })
    if (method === 'eth_getTransactionByHash') return Response.json({ result: null })
    if (method !== 'eth_getTransactionCount') return reach(url, init)
    return Response.json({ result: arrived === 'none' ? count : toHex(Number(count) + 1) })
  })
  const pay = (amount: string) => on.pay('ETH', 'ETH', friend.EVM, amount)
  const first = await pay('0.0231')
  arrived = await pay('0.0232')
  await expect.poll(() => recordOf(first), { timeout: 5000 }).toMatchObject({ told: true })
  await expect(pay('0.0231')).rejects.toMatchObject({ code: 'PAID_BEFORE' })
  vi.restoreAllMocks()
  await on.chains.settled('ETH', await rpc(node, 'eth_sendRawTransaction', [kept[0]]))
})

test('a retry spends the same bitcoin as a payment that is pending for weeks', async () => {
  const reach = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if (String(url).includes('/tx/status')) return Response.json({ status: 'confirmed' })
    return init?.method === 'POST' ? new Response('taken') : reach(url, init)
  })
  const pay = () => on.pay('BTC', 'BTC', friend.BTC, '0.011')
  const first = await pay()
  await expect.poll(() => recordOf(first), { timeout: 5000 }).toMatchObject({ told: true })
  await on.chains.fund({ chain: 'BTC', address: own.BTC, amount: '0.9' }) // would be taken first
  const later = Date.now() + 15 * 24 * HOUR
  vi.spyOn(Date, 'now').mockImplementation(() => later)
  const second = recordOf(await pay())
  expect(second?.takes, 'only one can count').toEqual(recordOf(first)?.takes)
})

/** The line to the nodes, where `answerTo` has nothing to say. */
function nodeSays(answerTo: (method: string, params: unknown[]) => unknown) {
  const reach = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const { method, params } = String(url).includes('/evm/') ? JSON.parse(String(init?.body)) : {}
    const result = method && answerTo(method, params)
    return result ? Response.json({ result }) : reach(url, init)
  })
}

test('a failure contains the fee to keep back on chains with expensive transfers', async () => {
  const all = parseEther(await on.chains.amount(own.EVM, 'ETH', 'ETH'))
  const payAllLess = (fee: number) =>
    on.pay('ETH', 'ETH', friend.EVM, formatEther(all - parseEther(String(fee))), { fee })
  const oracle = '0x420000000000000000000000000000000000000F'
  nodeSays((method, [call]) => {
    if (method === 'eth_estimateGas') return toHex(120_000)
    return (
      method === 'eth_call' &&
      Object(call).to === oracle &&
      toHex(parseEther('0.001'), { size: 32 })
    )
  })
  const failure = await payAllLess(0.0002).catch((error: unknown) => error)
  const { code, facts } = keyPageFailure(failure)
  expect(code).toBe('TOO_LITTLE')
  expect(facts.fee).toBeGreaterThan(0.001)
  await on.chains.settled('ETH', await payAllLess(facts.fee ?? 0))
  await on.chains.fund({ chain: 'ETH', address: own.EVM, amount: '1' })
})

test('replaces a stuck payment with a higher fee, so that only one can be confirmed', async () => {
  const kept: string[] = []
  nodeSays(
    (method, [transaction]) => method === 'eth_sendRawTransaction' && kept.push(`${transaction}`),
  )
  const pay = (again?: 'instead') => on.pay('ETH', 'ETH', friend.EVM, '0.03', { again })
  await pay()
  await pay('instead')
  await pay('instead')
  vi.restoreAllMocks()
  const [first, second, third] = kept.map((one) => parseTransaction(one as `0x${string}`))
  for (const [one, next] of [
    [first, second],
    [second, third],
  ]) {
    expect(next?.nonce).toBe(one?.nonce)
    for (const price of ['maxFeePerGas', 'maxPriorityFeePerGas'] as const) {
      expect(Number(next?.[price])).toBeGreaterThan(Number(one?.[price]) * 1.1)
    }
  }
  const send = (transaction = '') =>
    rpc<string>(on.nodes.evm('ETH'), 'eth_sendRawTransaction', [transaction])
  await send(kept[0])
  await on.chains.settled('ETH', await send(kept[1]))
  expect(await on.chains.status('ETH', keccak256(kept[0] as `0x${string}`))).toMatchObject({
    confirmations: 0,
  })
  await expect(pay('instead')).rejects.toThrow('已经上链')
})

test('pays two equal orders at once only once, and different ones separately', async () => {
  for (const [chain, to] of [
    ['ETH', friend.EVM],
    ['SOL', friend.SOL],
    ['BTC', friend.BTC],
  ] as const) {
    const pay = (amount: string) => on.pay(chain, chain, to, amount)
    const twice = await Promise.allSettled([pay('0.0311'), pay('0.0311')])
    const failed = twice.flatMap((one) => (one.status === 'rejected' ? one.reason : []))
    expect(failed).toMatchObject([{ code: 'PAID_BEFORE' }])
    for (const hash of await Promise.all([pay('0.0312'), pay('0.0313')])) {
      expect((await on.chains.settled(chain, hash)).status).toBe('confirmed')
    }
  }
})

/** A page that knows nothing but what the device has kept. */
async function newPage() {
  vi.resetModules()
  const { signingCommands } = await import('./signing/commands')
  const { startRun } = await import('./host')
  const commands = signingCommands(async () => on.signer, { nodes: on.nodes })
  type Rest = Partial<Parameters<typeof commands.send>[0]>
  const pay = async (amount: string, rest?: Rest) => {
    const payment = { ...wallet, chain: 'SOL', token: 'SOL', to: friend.SOL, amount, fee: 1 }
    return (await commands.send({ ...payment, ...rest }, startRun('send'))).txHash
  }
  const asPage = async (order?: string) => {
    const call = {
      ...wallet,
      chain: 'ETH',
      to: friend.EVM,
      value: '1',
      terms: { pays: [{ units: '1' }] },
    }
    return (await commands.evmCall({ ...call, fee: 1, order }, startRun('evmCall'))).txHash
  }
  return Object.assign(pay, { sendOn: commands.sendOn, asPage })
}

test('returns the first payment if a site repeats its request without a response', async () => {
  const hash = await (await newPage()).asPage()
  const kept = new Map(items)
  await on.chains.settled('ETH', hash)
  for (const [key, value] of kept) items.set(key, value)
  const page = await newPage()
  expect(await page.asPage()).toBe(hash)
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  expect(await page.asPage(), 'sites may mean the same twice').not.toBe(hash)
})

test('does not ask before repeating a confirmed swap', async () => {
  const hash = await (await newPage()).asPage('swap')
  await on.chains.settled('ETH', hash)
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  expect(await (await newPage()).asPage('swap')).not.toBe(hash)
})

test('resends a payment that was interrupted before the app got its hash', async () => {
  const received = async () => Number(await on.chains.amount(friend.SOL, 'SOL', 'SOL'))
  const before = await received()
  const pay = await newPage()
  const first = await pay('0.5')
  const kept = new Map(items)
  await on.chains.settled('SOL', first)
  const second = await pay('0.50', { again: true }) // whoever saw the result may mean another one
  expect(second).not.toBe(first)
  await expect.poll(() => recordOf(second), { timeout: 5000 }).toMatchObject({ told: true })

  for (const [key, value] of kept) items.set(key, value)
  const third = await (await newPage())('0.7')
  expect(third).not.toBe(first)
  for (const [key, value] of kept) items.set(key, value)
  const reach = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) =>
    String(url).includes('/tx/status') ? Response.json({ status: 'pending' }) : reach(url, init),
  )
  expect(await (await newPage())('0.50')).toBe(first)
  vi.restoreAllMocks()
  for (const [key, value] of kept) items.set(key, value)
  const page = await newPage()
  await expect(page('0.50'), 'it has arrived').rejects.toMatchObject({ code: 'PAID_BEFORE' })
  for (const hash of [second, third]) await on.chains.settled('SOL', hash)
  expect((await received()) - before).toBeCloseTo(1.7)
})

test('the next start sends a payment that no node has', async () => {
  const reach = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if (/sendTransaction|getSignatureStatuses/.test(String(init?.body))) throw new Error('cut off')
    return reach(url, init)
  })
  const hash = await (await newPage())('0.3')
  vi.restoreAllMocks()
  const page = await newPage()
  await page.sendOn({ userId: 1, hash })
  // Sooner than the first page, which here lives on, would try again.
  await expect.poll(() => recordOf(hash), { timeout: 1500 }).toMatchObject({ state: 'sent' })
  await on.chains.settled('SOL', hash)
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
  await on.chains.settled('SOL', hash)
  await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
  expect(await (await newPage())('0.1', { order: 'packet 12' })).toBe(hash)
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
        await on.chains.settled(chain, hash)
        await expect.poll(() => recordOf(hash), { timeout: 5000 }).toMatchObject({ told: true })
        return hash
      }),
    )
  for (const chain of chains) {
    const address = own[chain === 'ETH' ? 'EVM' : chain]
    await on.chains.fund({ chain, address, amount: '7' })
  }
  const pay = await newPage()
  const hashes = [...(await payOnAll(pay, '0.9')), ...(await payOnAll(pay, '0.9'))]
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
  const later = Date.now() + 4 * HOUR
  vi.spyOn(Date, 'now').mockImplementation(() => later)
  await payOnAll(page, '0.9')
})

test('does not ask after a restart if the user has seen the payment confirmed', async () => {
  const hash = await (await newPage())('0.92')
  await on.chains.settled('SOL', hash)
  await on.commands.paymentSeen({ userId: 1, hash, outcome: 'failed' })
  await on.commands.paymentSeen({ userId: 1, hash, outcome: 'confirmed' })
  expect(await (await newPage())('0.92')).not.toBe(hash)
})

/** One window of a browser: it shares the store with the others, and nothing else. */
async function newWindow() {
  vi.resetModules()
  const { findDuplicate, updateRecord, paymentHistory, acknowledge } = await import('./payments')
  const node = 'http://node'
  const of = (name: string) =>
    paymentHistory<string>({ node, userId: 2, order: { name } } as Job, 'SOL', friend.SOL)
  return {
    of,
    paidFor: async (name: string) => (await findDuplicate(node, 2, { name, isOnce: true }))?.hash,
    before: async (name: string) => (await findDuplicate(node, 2, { name }))?.hash,
    told: (hash: string) => acknowledge(node, 2, hash),
    became: (hash: string, state: PaymentRecord['state']) => updateRecord(2, hash, { state }),
    sign: async (hash: string, name = hash, until?: number, takes = [hash]) =>
      (await of(name)).record({ ...({ family: 'SOL', hash } as Signed), slot: hash, takes, until }),
  }
}

/** Node and service say that these have arrived, and no others. */
function onlyArrived(hashes: Set<string>) {
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const { hash } = Object.fromEntries(new URL(String(url), 'http://service').searchParams)
    if (hash) return Response.json({ status: hashes.has(hash) ? 'confirmed' : 'pending' })
    const [[asked]] = JSON.parse(String(init?.body)).params
    const value = [hashes.has(asked) ? { confirmationStatus: 'confirmed' } : null]
    return Response.json({ result: { value } })
  })
}

test('two browser windows share their records', async () => {
  const [one, other] = [await newWindow(), await newWindow()]
  await one.sign('a')
  await other.sign('b')
  await one.sign('c')
  expect((await other.of('')).all.map(({ hash }) => hash).sort()).toEqual(['a', 'b', 'c'])

  // The same payment, made anew after the first ran out, may still come.
  await one.sign('over', 'rent', 1)
  await other.sign('new', 'rent', Date.now() + 60_000)
  expect(await (await one.of('rent')).earlier()).toMatchObject({ hash: 'new' })

  await one.sign('by one wallet', '[1,"lunch"]')
  const byOther = await other.of('[2,"lunch"]')
  expect(await byOther.earlier(), 'of the same address').toMatchObject({ hash: 'by one wallet' })
})

test('a replaced payment does not count as paid', async () => {
  const page = await newWindow()
  await page.sign('lost', 'packet', undefined, ['nonce 5'])
  await page.sign('rival', 'lunch', undefined, ['nonce 5'])
  onlyArrived(new Set(['lost']))
  expect(await page.paidFor('packet')).toBe('lost')
  onlyArrived(new Set(['rival']))
  expect(await page.paidFor('packet')).toBeUndefined()
  await page.sign('late', 'gift', 1)
  expect(await page.paidFor('gift'), 'no block takes it any more').toBeUndefined()
})

test('returns a refused payment that got confirmed instead of its replacement', async () => {
  const page = await newWindow()
  for (const name of ['packet 9', 'tea']) {
    for (const which of ['first', 'second'])
      await page.sign(`${which} ${name}`, name, undefined, [name])
    await page.became(`first ${name}`, 'refused')
    await page.became(`second ${name}`, 'sent')
  }
  onlyArrived(new Set())
  await page.told('second tea')
  onlyArrived(new Set(['first packet 9', 'first tea']))
  expect(await page.paidFor('packet 9')).toBe('first packet 9')
  expect(await page.before('tea')).toBe('first tea')
})

test('keeps all records that can still be confirmed', async () => {
  const page = await newWindow()
  onlyArrived(new Set(['n1', 'n3']))
  for (let count = 0; count < 24; count += 1) await page.sign(`n${count}`)
  await page.told('n23')
  const left = (await page.of('')).all.map(({ hash }) => hash)
  expect(left.filter((hash) => /^n[0-4]$/.test(hash))).toEqual(['n0', 'n2', 'n4'])
  expect(await (await page.of('n0')).earlier()).toMatchObject({ hash: 'n0' })
})
