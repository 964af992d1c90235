/*
 * Tests the social routes from outside, through requests to one running service that all tests
 * share. Therefore the tests sign in users of their own and filter shared lists such as the feed.
 * Trades and notices appear some time after their cause, which is why many checks poll with
 * `waitFor`. States that are hard to reach by requests, such as older trades, are written straight
 * into the database. The first test restarts the service, so helpers must read `server` anew at
 * each call.
 */
import { parseUnits } from 'viem'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { DAY } from '../../src/platform/durations'
import { callEvm, pay } from '../../workers/chains/evm'
import { keysOfPhrase } from '../../workers/privatekey/derive'
import { keySigner } from '../../workers/privatekey/keySigner'
import { startService, type TestService } from '../testClient'

const SOCIAL = '/api/social/v1/social'
const BSC_USDT = '0x55d398326f99059fF775485246999027B3197955'
const NATIVE = '0xEeeeeEeeeEeEeeEeEeEeeEEEeeeeEeeeeeeeEEeE'
/** Long enough for a busy machine. */
const SOON = { timeout: 25_000, interval: 300 }

/**
 * Builds the twelve-word phrase that Ethereum development tools commonly use for tests.
 */
const signer = keySigner(keysOfPhrase(`${'test '.repeat(11)}junk`))
const address = signer.addresses.EVM ?? ''

let server: TestService
beforeAll(async () => {
  server = await startService()
})
afterAll(() => server.end())

/** Returns the response of the social service, or the status code of an error. */
async function api(method: string, path: string, token?: string, body?: unknown) {
  const full = path.startsWith('/api') ? path : SOCIAL + path
  const answer = await server.call(method, full, { token, body })
  // An error yields a plain number, so a test can compare it with `toBe(404)`.
  return answer.status === 200 ? answer.body : answer.status
}

const inbox = async (token: string) =>
  (await server.call('GET', '/notifications?box=social&lang=en', { token })).body.list.map(
    ({ title }: { title: string }) => title,
  )

/**
 * Describes a job for the chain functions, with the service's own node for the chain and without a
 * time limit.
 */
const jobOn = (chain: string) => {
  const node = `${server.service.origin}/chain/evm/${chain}`
  return { userId: 1, signer, node, shownFee: 100, ensureInTime() {} }
}

/** Sells BNB, because native coins need no allowance. */
async function sell(amount: string, toChain: string, toToken: string) {
  const { routes } = await api('POST', '/api/swap/quote', undefined, {
    fromChain: 'BSC',
    fromToken: NATIVE,
    toChain,
    toToken,
    amountIn: String(parseUnits(amount, 18)),
  })
  // The build step needs the route ID of the quote and returns a transaction, which `callEvm` then
  // sends with the test signer.
  const { built } = await api('POST', '/api/swap/build', undefined, {
    route_id: routes[0].route_id,
    sender: address,
    recipient: address,
  })
  const { to, data, value, gas } = built
  await callEvm(jobOn('BSC'), 'BSC', { to, data, value: BigInt(value), gas: BigInt(gas * 2) })
}

test("swaps are recorded as trades, which others see according to the trader's privacy settings", async () => {
  const ann = server.signIn('ann@trade.example')
  const bob = server.signIn('bob@trade.example')
  // Registers the address without proof of ownership, which the first check below relies on.
  const wallet = await server.addWallet(ann.token, [{ family: 'EVM', address }])
  const { handle } = (await api('GET', '/profile', ann.token)).profile
  await server.service.chains.fund({ chain: 'BSC', address, amount: '2' })
  await sell('0.4', 'BSC', BSC_USDT)
  await sell('0.5', 'BASE', NATIVE)

  const trades = async (token: string) => {
    const { list } = await api('GET', `/profile/${handle}/trades`, token)
    return list.map(({ symbol, side }: Record<string, string>) => `${side} ${symbol}`).sort()
  }
  // Listing a foreign address doesn't add its trades.
  expect(await trades(ann.token)).toEqual([])
  server.service.db
    .prepare('update wallet_addresses set proven = 1 where wallet_id = ?')
    .run(wallet.id)
  // This deposit isn't a trade, so none of the five expected entries stands for it.
  await server.service.chains.fund({ chain: 'BSC', address, amount: '1' })
  // Sizes and profits are in millionths. Selling 0.02 BTC at 95,350 brings 1907 dollars, and
  // buying it back at 95,000 costs 1900, which leaves the profit of 7.
  const fill = server.service.db.prepare(
    "insert into exchange_fills values (null, ?, 'BTC', ?, ?, 1, ?, ?, 0)",
  )
  fill.run(address.toLowerCase(), -20_000, 95_350, 0, Date.now())
  fill.run(address.toLowerCase(), 20_000, 95_000, 7_000_000, Date.now())
  // The swap to USDT counts as one sale. The swap to another chain counts as a sale of BNB and a
  // purchase of ETH.
  const all = ['buy BTC', 'buy ETH', 'sell BNB', 'sell BNB', 'sell BTC']
  await vi.waitFor(async () => expect(await trades(ann.token)).toEqual(all), SOON)
  // The history and the inbox describe a trade the same way, in the language of each reader.
  const noticeTitle = async (lang: string) => {
    const headers = { 'x-app-language': lang }
    const { body } = await server.call('GET', '/notifications?box=tx', {
      token: ann.token,
      headers,
    })
    // Masks the amounts, so only the wording is compared.
    return body.list.map(({ title }: { title: string }) => title.replace(/[\d.]+/g, '#')).sort()
  }
  const bridged = ['Bridged # BNB to # ETH', 'Received # ETH', 'Swapped # BNB for # USDT']
  await vi.waitFor(async () => expect(await noticeTitle('en')).toEqual(bridged), SOON)
  expect(await noticeTitle('de')).toContain('# BNB in # USDT getauscht')
  const { list: history } = (await server.call('GET', '/tx?category=swap', { token: ann.token }))
    .body
  expect(history).toMatchObject([{ token_symbol: 'BNB', to_token_symbol: 'USDT' }])
  const { positions, totalRealizedUsd } = await api('GET', '/pnl/me', ann.token)
  expect(positions).toContainEqual(
    expect.objectContaining({ symbol: 'ETH', tokenKey: 'base:native' }),
  )
  expect(totalRealizedUsd).toBeCloseTo(7)

  const seen = async () => {
    const { list } = await api('GET', '/feed', bob.token)
    return list.filter(({ author }: { author: { handle: string } }) => author.handle === handle)
  }
  // Before Ann changes her settings, Bob sees none of her trades.
  expect([await trades(bob.token), await seen()]).toEqual([[], []])

  const publish = (privacy: object) => api('PUT', '/profile', ann.token, { privacy })
  await publish({ holdings: 'who' })
  // Observers can't find out the exact time of a trade, which would identify the transaction on the chain.
  expect([await trades(bob.token), await seen()]).toEqual([[], []])
  // Makes the trades ten minutes older instead of waiting.
  server.service.db.exec('update trades set at = at - 600000, done_at = done_at - 600000')
  await vi.waitFor(async () => expect(await seen()).toHaveLength(5), SOON)
  expect(await trades(bob.token)).toEqual(all)
  const timesFor = async (token: string) => {
    const { list } = await api('GET', `/profile/${handle}/trades`, token)
    return list.map(({ blockTime }: { blockTime: string }) => Date.parse(blockTime) % 300_000)
  }
  // Bob gets times rounded to five minutes, so the remainder is 0. Ann gets the exact times.
  expect(new Set(await timesFor(bob.token))).toEqual(new Set([0]))
  expect(await timesFor(ann.token)).not.toContain(0)
  const ofBitcoin = async () =>
    (await seen()).find(({ action }: { action: string }) => action === 'close_short')
  const masked = await ofBitcoin()
  expect(masked).toMatchObject({ kind: 'trade', category: 'perp', side: 'buy', pnlMasked: true })
  // The percentage relates to the 1907 dollars of the opening sale: 7 / 1907 is about 0.37
  // percent.
  expect(masked.realizedPnlPct).toBeCloseTo((7 / 1907) * 100)
  // Lists the fields of a post that concern money. Comparing names instead of values also catches
  // an amount that is sent as zero or null.
  const amountsIn = (post: object) =>
    Object.keys(post).filter((key) => /^(amount|usdValue|realized)/.test(key))
  expect(amountsIn(masked)).toEqual(['realizedPnlPct'])
  await publish({ holdings: 'amount', pnl: 'amount' })
  // The value is that of the closing purchase: 0.02 BTC at 95,000 dollars.
  expect(await ofBitcoin()).toMatchObject({ pnlMasked: false, usdValue: 1900, realizedPnlUsd: 7 })
  const byVolume = async () => {
    const { list } = await api('GET', '/leaderboard?kind=volume&window=all&limit=100', bob.token)
    return list.map((row: { handle: string }) => row.handle)
  }
  expect(await byVolume()).toContain(handle)
  // The total of a single sale would reveal the hidden profit.
  await publish({ pnl: 'pct' })
  expect(await byVolume()).not.toContain(handle)
  expect(amountsIn(await ofBitcoin())).toEqual(['realizedPnlPct'])
  const gain = async () =>
    (await api('GET', `/profile/${handle}`, bob.token)).stats.totalRealizedPct
  const earned = async () => {
    // Calling this changes Ann's privacy, so `gain` has to come first in the array below.
    await publish({ holdings: 'none', pnl: 'amount' })
    const { stats } = await api('GET', `/profile/${handle}`, bob.token)
    const { list } = await api('GET', '/leaderboard?kind=pnl&window=24h&limit=100', bob.token)
    const place = list.find((row: { handle: string }) => row.handle === handle)
    return [stats.totalRealizedUsd, place?.metric]
  }
  // The time of a sale would identify the transaction on the chain.
  expect([await gain(), await earned()]).toEqual([0, [0, undefined]])
  // Fakes only the date, so timers and connections keep working while the service, which runs in
  // the same process, sees the next day.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY })
  expect(await earned()).toEqual([7, 7])
  await publish({ holdings: 'amount', pnl: 'pct' })
  expect(await gain()).toBeGreaterThan(0)
  vi.useRealTimers()

  // She can write about a private trade, which updates its post with the existing comments. Nobody else can
  // link her trade, and the amounts stay hidden.
  const { id, tradeEventId } = await ofBitcoin()
  await api('POST', `/post/${id}/comment`, bob.token, { text: 'Why?' })
  const targetKey = String(ann.userId)
  await api('POST', '/alerts', bob.token, { kind: 'follow_trade', targetKey })
  await publish({ holdings: 'none', pnl: 'hidden' })
  const post = { text: 'Why I did it', tradeEventId }
  expect(await api('POST', '/post', bob.token, post)).toBe(404)
  // Null means hidden, unlike the 0 for results that weren't visible yet.
  expect(await gain()).toBeNull()
  await api('POST', '/post', ann.token, post)
  // The post keeps its ID and comment, and Ann's other trades are gone from Bob's feed.
  const [withText, ...others] = await seen()
  expect([withText, others]).toMatchObject([{ ...post, id, kind: 'trade', commentCount: 1 }, []])
  expect(amountsIn(withText)).toEqual([])
  const { body: news } = await server.call('GET', '/notifications?box=notice&lang=en', {
    token: bob.token,
  })
  // The notice names the trade but no amount, in line with the hidden settings.
  expect(news.list[0].body).toBe('Closed a short on BTC')
  // Writing about a trade makes this one visible; the other four stay private.
  expect(await trades(bob.token)).toHaveLength(1)
  await api('POST', `/post/${id}/repost`, bob.token, {})
  const [{ quote }] = (await api('GET', '/feed?limit=1', bob.token)).list
  // `[^$]+` allows no dollar amount before the price, so a leaked size or profit would fail the
  // check.
  expect(quote.text).toMatch(/^(Closed|Flattened)[^$]+short( @ | at )\$95K\nWhy I did it$/)
  await api('POST', '/post', ann.token, { text: 'And one more thing', tradeEventId })
  // A second text about the same trade becomes a post of its own that quotes the first.
  expect(await seen()).toMatchObject([{ quote: { ref: id } }, { ...post, id }])

  // With default privacy settings, others see a purchase without its amount, and with a rounded price that
  // doesn't identify the transaction.
  await publish({ holdings: 'none', pnl: 'pct' })
  const ownTrades = (await api('GET', `/profile/${handle}/trades`, ann.token)).list
  const purchase = ownTrades.find(({ symbol }: { symbol: string }) => symbol === 'ETH')
  await api('POST', '/post', ann.token, { text: 'Bought it', tradeEventId: purchase.id })
  const [bought] = await seen()
  expect([bought.tradeEventId, amountsIn(bought)]).toEqual([purchase.id, []])
  // Four significant digits: 2345.67 would become 2346.
  expect(bought.priceUsd).toBe(Number(purchase.priceUsd.toPrecision(4)))
  const { list: latest } = await api('GET', `/profile/${handle}/trades?limit=1`, bob.token)
  expect(new Date(latest[0].blockTime).getTime() % 60_000).toBe(0)

  // Trades of an earlier version have no fees and costs.
  const figures = () =>
    server.service.db.prepare('select cost_usd, fee_usd, realized_usd from trades').all()
  // Keeps the right figures for comparison. The update then makes the rows look like old ones, and
  // the restart has to calculate them again.
  const settled = figures()
  server.service.db.exec(
    "update trades set cost_usd = null, fee_usd = 0, realized_usd = 1, account = ''",
  )
  server = await server.restart()
  expect(figures()).toEqual(settled)

  // Money on the exchange counts towards the total.
  const worth = async () => (await api('GET', '/profile', ann.token)).valuation.totalValueUsd
  const before = await worth()
  // The balance is in millionths, so this adds 5000 dollars. The check allows 100 less, as the
  // other holdings may change in value meanwhile.
  server.service.db
    .prepare('insert into exchange_accounts (address, balance) values (?, 5000000000)')
    .run(address.toLowerCase())
  expect((await worth()) - before).toBeGreaterThan(4900)

  // Transferred coins are no position, even if the same amount arrives from others. Neither are coins that no
  // wallet holds.
  const held = async () => {
    const { positions } = await api('GET', '/pnl/me', ann.token)
    return positions.find(({ symbol }: { symbol: string }) => symbol === 'ETH').qty
  }
  const beforeSending = await held()
  // One ETH arrives and 0.01 leaves. The position must fall by 0.01 rather than rise by 0.99.
  await server.service.chains.fund({ chain: 'BASE', address, amount: '1' })
  await pay(jobOn('BASE'), { to: `0x${'1'.repeat(40)}`, amount: '0.01' }, 'BASE')
  await vi.waitFor(async () => expect(await held()).toBeCloseTo(beforeSending - 0.01, 9), SOON)
  server.service.db.exec('update wallet_addresses set proven = 0')
  expect(await held()).toBe(0)
})

test("polling a profile doesn't reveal the time of a trade", async () => {
  const [eve, fay] = ['eve', 'fay'].map((name) => server.signIn(`${name}@profile.example`))
  const owner = `0x${'7'.repeat(40)}`
  await server.addWallet(fay?.token ?? '', [{ family: 'EVM', address: owner }])
  server.proveWallets()
  const privacy = { holdings: 'amount', pnl: 'amount' }
  const { handle } = (await api('PUT', '/profile', fay?.token, { privacy })).profile
  const ether = async (reader = eve) => {
    const { stats } = await api('GET', `/profile/${handle}`, reader?.token)
    return stats.holdings.find(({ symbol }: { symbol: string }) => symbol === 'ETH')?.qty ?? 0
  }
  // Starts at the beginning of a five-minute interval. `waitFor` gives up after 25 seconds, so the
  // interval can't end before the next check.
  vi.useFakeTimers({ toFake: ['Date'], now: Math.ceil(Date.now() / 300_000) * 300_000 })
  const before = await ether()
  await server.service.chains.fund({ chain: 'BASE', address: owner, amount: '100' })
  // Fay's own view shows when the deposit has been processed. Without this wait, Eve's unchanged
  // number would prove nothing.
  await vi.waitFor(async () => expect(await ether(fay)).toBeGreaterThan(100), SOON)
  expect(await ether()).toBe(before)
  // The next interval starts, and Eve now sees the deposit.
  vi.setSystemTime(Date.now() + 300_000)
  expect(await ether()).toBeGreaterThan(100)
  vi.useRealTimers()
  // Fay blocks Eve, who then sees none of the holdings.
  const body = { userId: eve?.userId }
  await server.call('POST', '/api/im/v1/im/block', { token: fay?.token, body })
  expect(await ether()).toBe(0)
})

test('posts can be paginated, liked, commented and quoted, but not by blocked users', async () => {
  const [cat, dan] = [server.signIn('cat@post.example'), server.signIn('dan@post.example')]
  for (const text of ['one', 'two', 'three']) await api('POST', '/post', cat.token, { text })

  const read: { id: number; text: string }[] = []
  // The first request has no cursor, and a page without one ends the loop.
  let cursor = ''
  do {
    const page = await api('GET', `/feed?limit=2${cursor && `&cursor=${cursor}`}`, dan.token)
    read.push(...page.list)
    cursor = page.nextCursor
  } while (cursor)
  const ownTexts = read.map(({ text }) => text).filter((text) => /^(one|two|three)$/.test(text))
  expect(ownTexts).toEqual(['three', 'two', 'one'])
  // An ID that appears twice would mean that two pages overlap.
  expect(new Set(read.map(({ id }) => id)).size).toBe(read.length)

  const find = async (text: string, token?: string) =>
    (await api('GET', '/feed', token)).list.find((post: { text: string }) => post.text === text)
  const { id, author } = await find('two')
  // Switching the like off and on must leave one like and, as checked in the inbox below, one
  // notice.
  await api('POST', `/post/${id}/like`, dan.token, { on: true })
  await api('POST', `/post/${id}/like`, dan.token, { on: false })
  await api('POST', `/post/${id}/like`, dan.token, { on: true })
  // Both requests have the same `clientId`, so only one comment is stored. The spaces around the
  // text are removed.
  for (const _ of ['', 'again, as the answer was lost']) {
    const comment = { text: ' Well said ', clientId: 'c1' }
    await api('POST', `/post/${id}/comment`, dan.token, comment)
  }
  await api('POST', `/post/${id}/repost`, dan.token, { text: 'Read this' })
  expect(await api('POST', `/post/${id}/like`, undefined, { on: true })).toBe(401)

  const { post, comments } = await api('GET', `/post/${id}`, dan.token)
  expect(post).toMatchObject({ likeCount: 1, commentCount: 1, repostCount: 1, liked: true })
  expect(comments).toMatchObject([{ text: 'Well said', userId: dan.userId }])
  expect(await find('Read this', cat.token)).toMatchObject({
    quote: { kind: 'post', ref: id, text: 'two' },
  })
  expect(await inbox(cat.token)).toEqual([
    expect.stringContaining('reposted'),
    expect.stringContaining('commented'),
    expect.stringContaining('liked'),
  ])

  await api('POST', '/block', cat.token, { handle: (await find('Read this')).author.handle })
  expect(await find('two', dan.token)).toBeUndefined()
  expect(await find('Read this', cat.token)).toBeUndefined()
  expect(await api('GET', `/post/${id}`, dan.token)).toBe(404)
  // Dan keeps his repost, but its quote loses the reference and the text.
  expect((await find('Read this', dan.token)).quote).toEqual({ kind: 'post', ref: null })
  // A visitor without a session isn't affected by the block.
  expect((await find('two')).author).toEqual(author)
  expect(await inbox(cat.token)).toEqual([])

  // Deleting an account also deletes its notifications to other users.
  const body = { userId: dan.userId }
  await server.call('POST', '/api/im/v1/im/unblock', { token: cat.token, body })
  await api('POST', `/post/${id}/comment`, dan.token, { text: 'Sorry' })
  // Only the new comment is listed: the notices removed by the block don't return.
  expect(await inbox(cat.token)).toHaveLength(1)
  await server.call('DELETE', '/auth/account', { token: dan.token })
  expect(await inbox(cat.token)).toEqual([])
})

test('a repeated request creates no second post, and the number of posts is limited', async () => {
  const { token } = server.signIn('finn@post.example')
  const post = (text: string, path = '/post') => api('POST', path, token, { text, clientId: text })
  const { id } = await post('once')
  expect(await post('once')).toEqual({ id })
  // `%6f` is an encoded `o`, so both paths lead to the same route. They must share one limit, or
  // alternating between them would allow more posts.
  const answers = await Promise.all(
    Array.from({ length: 150 }, (_, index) =>
      post(`spam ${index}`, index % 2 ? '/post' : '/p%6fst'),
    ),
  )
  expect(answers.filter((answer) => answer === 429).length).toBeGreaterThan(40)
})

test("many tiny trades don't flood the feed", async () => {
  const { db } = server.service
  const { token, userId } = server.signIn('mill@trade.example')
  const address = `0x${'3'.repeat(40)}`
  const { id } = await server.addWallet(token, [{ family: 'EVM', address }])
  db.prepare('update wallet_addresses set proven = 1 where wallet_id = ?').run(id)
  // Odd values buy 100 millionths of a DOGE and even values sell them again, which gives 1000
  // trades.
  db.prepare(
    `insert into exchange_fills select null, ?, 'DOGE', iif(value % 2, 100, -100), 0.2, 0, 0, ?, 0
     from generate_series(1, 1000)`,
  ).run(address, Date.now())
  const count = (table: string) =>
    db.prepare(`select count(*) as count from ${table} where user_id = ?`).get(userId)
  await vi.waitFor(() => expect(count('trades')).toMatchObject({ count: 1000 }), SOON)
  // All trades are recorded, but only 200 of them have a row in `untold_trades`.
  const pendingCount = count('untold_trades join trades on trades.id = trade_id')
  expect(pendingCount).toMatchObject({ count: 200 })
})

test('a post can contain only an open red packet of its author', async () => {
  const [mia, eve] = [server.signIn('mia@post.example'), server.signIn('eve@post.example')]
  await server.addWallet(mia.token, [{ family: 'EVM', address: BSC_USDT }])
  server.service.db.exec('update wallet_addresses set proven = 1')
  const { packet } = await api('POST', '/api/rp/v1/rp/packets', mia.token, {
    scene: 'feed',
    chain: 'BSC',
    tokenId: 561,
    mode: 'random',
    totalAmount: String(parseUnits('10', 18)),
    count: 3,
    expiresIn: 3600,
  })
  // Sets the status directly, so one packet can go through all cases.
  const publish = (status: string, { token }: typeof mia) => {
    server.service.db.prepare('update packets set status = ? where id = ?').run(status, packet.id)
    return api('POST', '/post', token, { text: 'For you', redpacketId: packet.id })
  }
  for (const status of ['funding', 'expired', 'ended']) expect(await publish(status, mia)).toBe(409)
  // Someone else's packet gives 404 even when active. Its author gets 409 for the other states.
  expect(await publish('active', eve)).toBe(404)
  expect(await publish('active', mia)).toHaveProperty('id')
})

test('a price alert notifies once, and tracked traders can be followed', async () => {
  const { token } = server.signIn('eve@alert.example')
  const alert = { kind: 'price', targetKey: 'bsc:native', symbol: 'BNB' }
  // Only the alert at 100 changes from unmet to met and may notify. The one at 101 was met from
  // the start, and the price isn't as low as 1.
  await api('POST', '/alerts', token, { ...alert, op: 'gte', threshold: 101 })
  await api('POST', '/alerts', token, { ...alert, op: 'gte', threshold: 100 })
  await api('POST', '/alerts', token, { ...alert, op: 'lte', threshold: 1 })
  // The price was above both targets at first, and below one of them at the last check.
  server.service.db.prepare('update alerts set is_met = 0 where threshold = 100').run()
  const unknown = { ...alert, targetKey: 'bsc:0x0', op: 'gte', threshold: 1 }
  expect(await api('POST', '/alerts', token, unknown)).toBe(400)
  const alertTitles = async () => {
    const { body } = await server.call('GET', '/notifications?box=tx&lang=en', { token })
    return body.list
      .filter(({ kind }: { kind: string }) => kind === 'social_alert')
      .map(({ title }: { title: string }) => title)
  }
  await vi.waitFor(async () => expect(await alertTitles()).toEqual(['BNB rose above $100']), SOON)

  const radar = '/api/radar/v1/radar'
  // This request also generates the trades, as its path matches the hook in the radar routes.
  const [signal] = (await api('GET', `${radar}/feed?category=meme&limit=1`)).items
  await api('POST', `${radar}/follow`, token, { traderId: signal.trader.id })
  const { list } = await api('GET', '/feed?scope=following&limit=1', token)
  // The same trade reads the same under "For you" and "Following".
  const { sizeUsd, priceUsd, marketCapUsd } = signal
  const figures = { usdValue: sizeUsd, priceUsd, marketCapUsd }
  expect(list[0]).toMatchObject({ kind: 'trade', tradeEventId: signal.id, ...figures })
  // The invented quote is ignored; the repost shows the trader and symbol of the stored signal.
  await api('POST', `${radar}/signal/${signal.id}/repost`, token, { quoteText: 'made up' })
  const [repost] = (await api('GET', '/feed?limit=1', token)).list
  expect(repost.quote).toMatchObject({ ref: signal.id, author: signal.trader.display })
  expect(repost.quote.text).toContain(signal.symbol)
})
