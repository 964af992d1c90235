/*
 * Pays on a Solana test chain and notes payments on the device across freshly loaded modules, to
 * check what a restarted page or a second window finds there. Resetting the modules drops what
 * they hold in memory, while the items of the device stay. The first test spends from the account
 * funded in the setup, and the second works on the noted payments directly.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Job } from '../chains/job'
import { lastPaymentItem } from '../keyCommands'
import { friend, items, own, testWallet, wallet } from './testWallet'

let on: Awaited<ReturnType<typeof testWallet>>
beforeAll(async () => {
  on = await testWallet()
  await on.chains.fund({ chain: 'SOL', address: own.SOL, amount: '5' })
})
afterAll(() => on.chains.end())

/** A page that knows nothing but what the device has kept. */
async function newPage() {
  // Without this, the import would return the same module, whose map of known payments keeps it
  // from looking at the stored one.
  vi.resetModules()
  const { signingCommands } = await import('./commands')
  const { startRun } = await import('../host')
  const commands = signingCommands(async () => on.signer, { nodes: on.nodes })
  return async (amount: string) => {
    const payment = { ...wallet, chain: 'SOL', token: 'SOL', to: friend.SOL, amount, fee: 1 }
    return (await commands.send(payment, startRun('send'))).txHash
  }
}

test('the app ends before it hears of a payment: ordered again, the same one is sent', async () => {
  const pay = await newPage()
  const first = await pay('0.5')
  // Copied while the first payment is still noted; putting it back recreates a device whose app
  // ended too early.
  const kept = new Map(items)
  await on.chains.settled('SOL', first)
  const second = await pay('0.5')
  expect(second).not.toBe(first) // whoever saw the result means another one
  // A timer removes the note about a second after the answer, so this has to wait.
  await expect.poll(() => items.has(lastPaymentItem(1)), { timeout: 5000 }).toBe(false)

  for (const [key, value] of kept) items.set(key, value)
  const third = await (await newPage())('0.7')
  expect(third).not.toBe(first)
  // The payment of 0.7 has replaced the note, so it is put back once more.
  for (const [key, value] of kept) items.set(key, value)
  expect(await (await newPage())('0.5')).toBe(first)
  for (const hash of [second, third]) await on.chains.settled('SOL', hash)
  // 0.5 + 0.5 + 0.7: the payment that was sent again counts once.
  expect(await on.chains.amount(friend.SOL, 'SOL', 'SOL')).toBe('1.7')
})

test('two windows of one browser keep what both have sent', async () => {
  const newWindow = async () => {
    vi.resetModules()
    const { sentPayments } = await import('../chains/sentPayments')
    return () => sentPayments<string>({ userId: 1 } as Job, 'SOL', friend.SOL)
  }
  const [one, other] = [await newWindow(), await newWindow()]
  // The windows take turns, so one that wrote back its own outdated list would lose the other's
  // entry.
  for (const [sent, hash] of [
    [one, 'a'],
    [other, 'b'],
    [one, 'c'],
  ] as const) {
    await (await sent()).keep({ hash, slot: hash, takes: [hash] })
  }
  expect((await other()).all.map(({ hash }) => hash).sort()).toEqual(['a', 'b', 'c'])

  // The same payment, made anew after the first ran out, may still come.
  const payment = { payment: 'rent', slot: '', takes: [] }
  // Ran out long ago, as `until` is in milliseconds since 1970.
  await (await one()).keep({ ...payment, hash: 'over', until: 1 })
  await (await other()).keep({ ...payment, hash: 'new', until: Date.now() + 60_000 })
  expect(await (await one()).earlier('rent')).toMatchObject({ hash: 'new' })
})
