/*
 * Tests the command bridges against a fake page and a fake clock. `connect` attaches a page object
 * that records requests and tokens, and the tests play the page's side by calling `_ready`,
 * `_resolve`, `_sending`, `_authAck` and `_dead`. `call` waits for readiness before it injects a
 * request, so the tests advance the clock, even by 0 ms, before they look at the requests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CommandName } from '../../../workers/keyCommands'
import { humanError } from '../../ui/humanError'
import { MpcBridge, mpc2, mpcPk, PkBridge, setActiveSignScheme, signMpc } from './bridge'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A fake page that runs scripts and answers on demand. */
function connect(bridge: MpcBridge | PkBridge) {
  const requests: { id: string; cmd: string; args: unknown }[] = []
  const tokens: string[] = []
  const page = {
    __vxMpcHandle: (raw: string) => requests.push(JSON.parse(raw)),
    localStorage: { setItem: (_key: string, token: string) => tokens.push(token) },
    ReactNativeWebView: { postMessage: () => {} },
  }
  // The scripts are really parsed and run, with `page` as their `window`, so wrong quoting in a
  // script makes a test fail.
  bridge._attach((script) => new Function('window', script)(page))
  return { requests, tokens }
}

/** Calls a command without checking its arguments. */
const ask = (bridge: MpcBridge | PkBridge, command: CommandName, args?: unknown) =>
  (bridge.call as (command: CommandName, args?: unknown) => Promise<unknown>)(command, args)

/**
 * Handles the rejection at once, so it isn't reported as unhandled while the clock advances, and
 * makes both outcomes comparable.
 */
const settled = (promise: Promise<unknown>) =>
  promise.then(
    (value) => ({ value }),
    (error) => ({ error: (error as Error).message }),
  )

test('responses resolve the matching commands in any order, late and unknown ones are ignored', async () => {
  const bridge = new MpcBridge()
  const { requests } = connect(bridge)
  bridge._ready()
  // The quote, the closing tag and the line separator U+2028 check that the doubly encoded request
  // arrives unchanged.
  const first = settled(ask(bridge, 'send', { note: '"</script>\u2028' }))
  const second = settled(ask(bridge, 'login'))
  const third = settled(ask(bridge, 'login'))
  const fourth = settled(ask(bridge, 'login'))
  await vi.advanceTimersByTimeAsync(0)
  expect(requests).toEqual([
    { id: 'm1', cmd: 'send', args: { note: '"</script>\u2028' } },
    ...['m2', 'm3', 'm4'].map((id) => ({ id, cmd: 'login', args: null })),
  ])

  // An object without a message falls back to the bridge's own wording, while a string is used as
  // it is, even if empty.
  bridge._resolve('m3', false, { code: 7 })
  bridge._resolve('m2', true, null)
  bridge._resolve('m4', false, '')
  // Only m1 is still pending and times out here. Its entry is gone afterwards, so the late answer
  // has no effect.
  await vi.advanceTimersByTimeAsync(180_000)
  bridge._resolve('m1', true, 'late')
  bridge._resolve('m9', true, 'unknown')

  expect(await Promise.all([first, second, third, fourth])).toEqual([
    { error: 'MPC 超时: send' },
    { value: null },
    { error: 'mpc error' },
    { error: '' },
  ])
})

test("loading the page doesn't count towards the timeout of a command", async () => {
  const bridge = new MpcBridge()
  const { requests } = connect(bridge)
  const first = settled(ask(bridge, 'tronBroadcast'))
  // Ends 1 ms before the 25-second limit for the page. The command's own timeout starts only then,
  // so an answer 84,998 ms after the call is still in time.
  await vi.advanceTimersByTimeAsync(24_999)
  bridge._ready()
  await vi.advanceTimersByTimeAsync(59_999)
  bridge._resolve(requests[0]?.id ?? '', true, 'in time')
  expect(await first).toEqual({ value: 'in time' })

  bridge._dead()
  const short = settled(ask(bridge, 'deviceLinkComputeSas'))
  const second = settled(ask(bridge, 'login'))
  // The wait for the page is limited by the command's timeout or 25 seconds, whichever is shorter,
  // so the first command gives up earlier than the second.
  await vi.advanceTimersByTimeAsync(15_000)
  const notReady = { error: '钱包服务还没准备好,请关闭后重新打开 App 再试。' }
  expect(await short).toEqual(notReady)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await second).toEqual(notReady)
})

test('after a restart of the page, pending commands fail and new ones work', async () => {
  const bridge = new PkBridge()
  const { requests, tokens } = connect(bridge)
  bridge.setAuth('a "quoted" token')
  expect(tokens).toEqual([])
  bridge._ready()
  bridge._authAck()
  const pending = [1, 2, 3].map(() => settled(ask(bridge, 'exportMnemonic')))
  await vi.advanceTimersByTimeAsync(0)

  bridge._dead()
  expect(await Promise.all(pending)).toEqual(
    pending.map(() => ({ error: '钱包服务已重启,请重试' })),
  )

  const next = settled(ask(bridge, 'exportMnemonic'))
  await vi.advanceTimersByTimeAsync(5_000)
  // The new command isn't injected before the next `_ready`, so only the three old requests are
  // there.
  expect(requests).toHaveLength(3)
  bridge._ready()
  await vi.advanceTimersByTimeAsync(0)
  // The counter continues after a restart, so a late answer from the old page can't match a new
  // command.
  expect(requests[3]?.id).toBe('p4')
  bridge._resolve('p4', true, 'words')
  expect(await next).toEqual({ value: 'words' })
  // One token for each `_ready`: the first was confirmed at once, and less than 400 ms have passed
  // since the second.
  expect(tokens).toEqual(['a "quoted" token', 'a "quoted" token'])
})

test('a payment that may have been sent is not reported as failed', async () => {
  const bridge = new MpcBridge()
  connect(bridge)
  bridge._ready()
  const delayed = ask(bridge, 'evmCall').catch(humanError)
  await vi.advanceTimersByTimeAsync(180_000)
  const pending = (['send', 'login'] as const).map((cmd) => ask(bridge, cmd).catch(humanError))
  const sent = ask(bridge, 'send')
  await vi.advanceTimersByTimeAsync(0)
  // The calls above took m1 to m3, so m4 is `sent`. With a reported answer, `_dead` resolves it
  // instead of rejecting it.
  bridge._sending('m4', { txHash: '0x1' })
  bridge._dead()
  const uncertain = expect.stringContaining('Check your history')
  expect([await delayed, ...(await Promise.all(pending))]).toEqual([
    uncertain,
    uncertain,
    expect.not.stringContaining('transactions'),
  ])
  // The app can show it, because the hash is known.
  expect(await sent).toEqual({ txHash: '0x1' })
})

test('the token is sent until the page confirms it, for at most 12 seconds', async () => {
  const bridge = new MpcBridge()
  const { tokens } = connect(bridge)
  bridge._ready()
  // Stops the repeats that `_ready` has started, so they don't mix with the tokens counted below.
  bridge._authAck()
  tokens.length = 0
  bridge.setAuth('one')
  await vi.advanceTimersByTimeAsync(800)
  bridge._authAck()
  await vi.advanceTimersByTimeAsync(5_000)
  // Sent at 0, 400 and 800 ms, until the confirmation ends the repeats.
  expect(tokens).toEqual(['one', 'one', 'one'])
  tokens.length = 0
  bridge.setAuth(null)
  await vi.advanceTimersByTimeAsync(60_000)
  // One immediate send and 30 repeats make 31.
  expect(tokens).toEqual(Array(31).fill(''))
})

test('the guard blocks signing commands only', async () => {
  const bridge = new MpcBridge()
  const { requests } = connect(bridge)
  bridge.guard = () => 'read only'
  // The guard runs before the wait for the page, so the refusal needs no `_ready` and uses up no
  // id: the next command gets m1.
  expect(await settled(ask(bridge, 'evmCall'))).toEqual({ error: 'read only' })
  bridge._ready()
  void ask(bridge, 'wcSessions')
  void ask(bridge, 'tronBroadcast')
  await vi.advanceTimersByTimeAsync(0)
  expect(requests.map(({ id, cmd }) => [id, cmd])).toEqual([
    ['m1', 'wcSessions'],
    ['m2', 'tronBroadcast'],
  ])
})

test('the active wallet determines which page signs', () => {
  // The scheme is module state, so this check relies on no earlier test having set it.
  expect(signMpc()).toBe(mpc2)
  setActiveSignScheme('privatekey')
  expect(signMpc()).toBe(mpcPk)
  setActiveSignScheme('dkls23_2of3')
  expect(signMpc()).toBe(mpc2)
})
