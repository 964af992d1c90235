/*
 * Fills the app's long lists with invented entries and measures how much CPU time each frame takes
 * while they scroll. A function of lists answers the API request in the browser, goes to the
 * screen and waits for an entry. After that, scroll records a browser trace during a fling and
 * divides the trace into frames. The routes are set before the screen opens, as its first request
 * would otherwise reach the service.
 */
import type { Page } from 'playwright-core'
import type { Phone } from '../../journeys/harness'

export const ROWS = 5_000
/** The speed of a fast fling gesture. */
const PIXELS_PER_FRAME = 400

const SENTENCE =
  'The pool moved, so I waited for the next block before I looked at the price again. '

/**
 * Index 0 is the newest entry, and each further one is a minute older, so the list covers about
 * three and a half days.
 */
function rows<Row>(row: (index: number, createdAt: string) => Row): Row[] {
  const now = Date.now()
  return Array.from({ length: ROWS }, (_, index) =>
    row(index, new Date(now - index * 60_000).toISOString()),
  )
}

/** Returns between one and four sentences. */
const sampleText = (index: number) => `${index}. ${SENTENCE.repeat(1 + (index % 4))}`

/**
 * The padded index makes each hash unique: 255 ends in "ff" after 62 zeros.
 */
const transactions = () =>
  rows((index, created_at) => ({
    id: index,
    chain: index % 3 ? 'ETH' : 'TRX',
    tx_hash: `0x${index.toString(16).padStart(64, '0')}`,
    direction: index % 2 ? 'in' : 'out',
    from_address: '0x52908400098527886E0F7030069857D2E4169EE7',
    to_address: '0x8617E340B3D01FA5F11F306F4090FD50E238070D',
    token_symbol: 'USDT',
    amount_raw: String(index + 1),
    status: 'confirmed',
    created_at,
  }))

/**
 * Links the conversation to its messages, which carry the same ID.
 */
const CONVERSATION = 1

/**
 * The reversal puts the oldest message first, with seq 1, while the text starting with "0." ends
 * up last with seq 5,000. Every fifth message quotes another one, so the row heights differ.
 */
const messages = () =>
  rows((index, createdAt) => ({
    id: ROWS - index,
    seq: ROWS - index,
    convId: CONVERSATION,
    senderId: 1,
    type: 'text',
    body: sampleText(index),
    replyTo: index % 5 ? null : { seq: 1, sender: 'Ann', text: SENTENCE },
    createdAt,
  })).reverse()

/**
 * The remainders mix kinds, authors, sides and text lengths, so neighbouring rows differ in
 * layout. Posts with an even index have no symbol.
 */
const posts = () =>
  rows((index, createdAt) => ({
    id: ROWS - index,
    kind: index % 3 ? 'thesis' : 'trade',
    author: { userId: index % 50, handle: `trader${index % 50}`, verified: index % 4 === 0 },
    text: sampleText(index),
    symbol: index % 2 ? 'ETH' : undefined,
    chain: 'ETH',
    side: index % 2 ? 'buy' : 'sell',
    usdValue: index + 1,
    likeCount: index % 7,
    createdAt,
  }))

/** Opens each of the app's long lists with thousands of entries. */
export const lists = {
  async transactions(phone: Phone) {
    // The total equals the number of entries sent, so the list is complete after one response.
    await phone.page.route('**/consumer/tx?*', (route) =>
      route.fulfill({ json: { list: transactions(), total: ROWS } }),
    )
    await phone.get('tab-assets').click()
    await phone.get('assets-history').click()
    await phone.get('history-row').waitFor()
  },

  async posts(phone: Phone) {
    // Without a next cursor, there is no further page to load while scrolling.
    await phone.page.route('**/social/feed?*', (route) =>
      route.fulfill({ json: { list: posts(), nextCursor: null } }),
    )
    await phone.get('tab-market').click()
    await phone.sees(/^0\. /)
  },

  async messages(phone: Phone) {
    const conversation = { convId: CONVERSATION, type: 'single', title: 'Ann' }
    await phone.page.route('**/im/conversations', (route) =>
      route.fulfill({ json: { conversations: [conversation] } }),
    )
    await phone.page.route('**/im/messages?*', (route) =>
      route.fulfill({ json: { messages: messages() } }),
    )
    await phone.get('tab-market').click()
    await phone.tap('Chats')
    // The chats ask for consent first, so this needs a phone that hasn't agreed yet.
    await phone.tap('Agree and continue')
    await phone.tap('Ann')
    await phone.sees(/^0\. /)
  },
}

/** Takes a few seconds, which is enough to find slow frames. */
const FRAMES = 400

/** Scrolls the longest list of the page. */
function fling(page: Page) {
  // Passed as an argument because the function below runs in the page, where this module's
  // constants don't exist.
  const speed = { perFrame: PIXELS_PER_FRAME, frames: FRAMES }
  return page.evaluate(async ({ perFrame, frames }) => {
    const scrollRange = (element: Element) => element.scrollHeight - element.clientHeight
    // Takes the element with the most hidden height, so the same code works for all three lists.
    const [list] = [...document.querySelectorAll('*')].sort(
      (a, b) => scrollRange(b) - scrollRange(a),
    )
    // 5,000 rows reach this limit with just over 20 pixels each, so a smaller range means that the
    // list isn't there.
    if (!list || scrollRange(list) < 100_000) throw new Error('Could not find a long list')
    // Lists respond to scrolling between two frames, so wait until that is done.
    const frame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    // A chat opens at its end, so it has to scroll up, and the other lists down.
    const isUpwards = list.scrollTop > scrollRange(list) / 2
    const start = list.scrollTop
    for (let count = 0; count < frames; count += 1) {
      // A scripted wheel event scrolls nothing itself, but tells listeners that the user is
      // scrolling. The next line does the moving.
      list.dispatchEvent(new WheelEvent('wheel', { bubbles: true }))
      list.scrollTop += isUpwards ? -perFrame : perFrame
      await frame()
    }
    const moved = Math.abs(list.scrollTop - start)
    // 400 frames of 400 pixels make 160,000. A list that hardly moved would give good times that
    // mean nothing.
    if (moved < 20_000) throw new Error(`The list scrolled by only ${moved} pixels`)
  }, speed)
}

type TraceEvent = { name: string; ts: number; tdur?: number; pid: number; tid: number }

/**
 * Scrolls the longest list. Returns the CPU time of each frame in milliseconds, which doesn't
 * depend on other programs.
 */
export async function scroll(page: Page): Promise<number[]> {
  // The session belongs to the whole browser, so the trace also contains other processes, which
  // are filtered out below.
  const browser = await page.context().browser()?.newBrowserCDPSession()
  if (!browser) throw new Error('The browser is closed')
  const events: TraceEvent[] = []
  browser.on('Tracing.dataCollected', ({ value }) =>
    events.push(...(value as unknown[] as TraceEvent[])),
  )
  await browser.send('Tracing.start', {
    traceConfig: { includedCategories: ['toplevel', 'devtools.timeline'] },
  })
  await fling(page)
  // Listens before the recording is ended, so the signal can't be missed. The events arrive until
  // then, so detaching earlier would lose some.
  const complete = new Promise((resolve) => browser.once('Tracing.tracingComplete', resolve))
  await browser.send('Tracing.end')
  await complete
  await browser.detach()

  const starts = events.filter(({ name }) => name === 'FireAnimationFrame')
  // Most animation frames belong to the page that scrolls.
  const { pid, tid } = starts[Math.floor(starts.length / 2)] as TraceEvent
  const pageEvents = events.filter((event) => event.pid === pid && event.tid === tid)
  const frames: number[] = []
  let cpuMs = 0
  // Adds up the tasks until the next animation callback. A task starts before the callback inside
  // it, so it counts towards the frame which that callback closes: tasks of 2,000 and 3,000
  // microseconds give 5 ms. A second callback in the same task adds no empty frame.
  for (const { name, tdur = 0 } of pageEvents.sort((a, b) => a.ts - b.ts)) {
    if (name === 'FireAnimationFrame' && cpuMs > 0) {
      frames.push(cpuMs)
      cpuMs = 0
    } else if (name === 'ThreadControllerImpl::RunTask') cpuMs += tdur / 1000
  }
  return frames.slice(1) // the first frame began before scrolling
}
