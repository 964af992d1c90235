/*
 * Checks that `fundPot` pays once per order and only what the user confirmed. Sending, payment
 * records and the confirmation dialog are mocked, while the session guard and the cache of started
 * red packets are real. `payFor` plays the user who places an order, and its `state` is what the
 * service reports about an earlier red packet. The stored red packet outlives a test, so each test
 * of `payFor` uses amounts of its own.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { type SessionUser, useSession, type WalletRecord } from '../account/session'
import { notifySessionChange } from '../api/sessionGuard'
import { stablecoins } from '../chains/stablecoins'
import { confirmDuplicate } from '../wallet/fees/agreedFee'
import { localPayments } from '../wallet/records/localPayments'
import { fundPot } from './fundPot'
import { sendToVault } from './packets/signing'

vi.mock('@react-native-async-storage/async-storage', () => {
  // Nothing empties this map between tests. A test that reused the amount of an earlier one could
  // continue with that test's red packet.
  const items = new Map<string, string>()
  return {
    default: {
      getItem: async (key: string) => items.get(key) ?? null,
      setItem: async (key: string, value: string) => void items.set(key, value),
      removeItem: async (key: string) => void items.delete(key),
    },
  }
})
vi.mock('../wallet/records/localPayments', () => ({ localPayments: vi.fn(async () => []) }))
// Resolves by default, which means that the user agrees to pay again. Tests make it reject to play
// a refusal.
vi.mock('../wallet/fees/agreedFee', () => ({ confirmDuplicate: vi.fn() }))
// With a plain Error as `RpSignError`, the code 'signedOut' becomes the message that a test can
// match.
vi.mock('./packets/signing', () => ({ RpSignError: Error, sendToVault: vi.fn() }))

type OwnPayment = Awaited<ReturnType<typeof localPayments>>[number]

const signer = { user: { id: 1 } as SessionUser, wallet: { id: 7 } as WalletRecord }
/**
 * 25 base units with 2 decimals are 0.25 BNB. This is paid whatever amount `payFor` gets, because
 * that one only tells orders apart.
 */
const pay = { chain: 'BSC', symbol: 'BNB', to: `0x${'aB'.repeat(20)}`, amount: '25', decimals: 2 }
/**
 * The call being made is already counted, so the first red packet of a test is number 1, and
 * `order` follows the same number.
 */
const create = vi.fn(async () => {
  const pot = create.mock.calls.length
  return { pot, pay, order: `pot ${pot}` }
})
type State = 'unpaid' | 'paid' | 'gone'
const payFor = (amount: string, state: State = 'unpaid', isPassedOn = false) =>
  fundPot(signer, {
    kind: 'packet',
    needsSharing: isPassedOn,
    request: { amount },
    price: pay,
    create,
    fetchState: async () => state,
  })

const record = (hash: string, order: string, state: 'signed' | 'sent' | 'refused' = 'sent') =>
  ({ hash, order, state, at: Date.now() }) as OwnPayment
/** A fake wallet that pays and records the payment, like the key page. */
function walletPays() {
  // Starts empty for each call of `walletPays`, so hashes count from '1' again in each test that
  // uses it.
  const records: OwnPayment[] = []
  vi.mocked(localPayments).mockImplementation(async () => records)
  return vi.mocked(sendToVault).mockImplementation(async (_, __, order) => {
    const txHash = `${records.length + 1}`
    records.push(record(txHash, order))
    return { txHash, from: '' }
  })
}

vi.spyOn(useSession.getState(), 'ensureShareChecked').mockResolvedValue(true)
// Clears the recorded calls but keeps the implementations, so the share check above still
// succeeds, and a test has to set the wallet behaviour it needs.
afterEach(() => void vi.clearAllMocks())

test('the same order is paid only once until the user has seen the result', async () => {
  walletPays()
  // The second call starts while the first is running and gets the same promise. The later one
  // finds the stored red packet and its sent payment instead.
  const [first, second] = await Promise.all([payFor('0.25'), payFor('0.25')])
  const later = await payFor('0.25') // possibly after an app restart
  expect([first, second, later].map(({ txHash }) => txHash)).toEqual(['1', '1', '1'])
  await later.markSeen()
  expect(await payFor('0.25')).toMatchObject({ pot: 2, txHash: '2' })
  // A different amount is a different order, so it gets a new red packet although the last result
  // wasn't marked as seen.
  expect(await payFor('0.5')).toMatchObject({ pot: 3, txHash: '3' })
})

test('signing out while a red packet is created prevents its payment', async () => {
  const wallet = walletPays()
  // The session changes after `fundPot` has taken its guard, but before it sends. The check
  // between creating and paying has to notice this.
  create.mockImplementationOnce(async () => {
    notifySessionChange()
    return { pot: 1, pay, order: 'pot 1' }
  })
  await expect(payFor('6')).rejects.toThrow('signedOut')
  expect(wallet).not.toHaveBeenCalled()
})

test('a payment with a lost response is found by its own transaction', async () => {
  // Neither record may count as the payment: the first has the right order but was refused, the
  // second was sent for another order.
  const others = [record('refused', 'pot 1', 'refused'), record('equal', 'pot 0', 'sent')]
  const wallet = vi.mocked(sendToVault).mockRejectedValue(new Error('lost'))
  const records = vi.mocked(localPayments).mockResolvedValue(others)
  await expect(payFor('1')).rejects.toThrow('lost')
  await expect(payFor('1')).rejects.toThrow('lost') // nothing was sent, so the payment is retried
  records.mockResolvedValue([...others, record('lost', 'pot 1', 'sent')])
  expect(await payFor('1')).toMatchObject({ txHash: 'lost' })
  expect(create).toHaveBeenCalledTimes(1)
  // Both attempts carry the same order, which lets the key page recognize the repetition.
  expect(wallet.mock.calls.map(([, , order]) => order)).toEqual(['pot 1', 'pot 1'])
})

test('after a rejected payment, the next one needs a confirmation', async () => {
  const wallet = vi.mocked(sendToVault).mockRejectedValue(new Error('refused'))
  vi.mocked(localPayments).mockResolvedValue([])
  await expect(payFor('2')).rejects.toThrow('refused')
  create.mockRejectedValueOnce(new Error('offline'))
  // The service has dropped the red packet and creating a new one fails. The stored one has to
  // remain, or the next attempt would lose the order of the first payment.
  await expect(payFor('2', 'gone')).rejects.toThrow('offline')
  await expect(payFor('2', 'gone')).rejects.toThrow('refused')
  await expect(payFor('2', 'gone')).rejects.toThrow('refused')
  // The key page asks for confirmation before it repeats a payment.
  expect(new Set(wallet.mock.calls.map(([, , order]) => order)).size).toBe(1)
})

test('if the service reports a paid packet as failed, paying again needs a confirmation', async () => {
  const wallet = walletPays()
  await payFor('3')
  // The first red packet has a sent payment, so `fundPot` itself asks before it creates another. A
  // refusal must stop it before anything is created, which is why the next red packet is number 2
  // and not 3.
  vi.mocked(confirmDuplicate).mockRejectedValueOnce(new Error('no'))
  await expect(payFor('3', 'gone')).rejects.toThrow('no')
  expect(wallet).toHaveBeenCalledTimes(1)
  expect(await payFor('3', 'gone')).toMatchObject({ pot: 2, txHash: '2' })
  expect(confirmDuplicate).toHaveBeenCalledTimes(2)
})

test('the same order creates a new packet after the first was posted to a chat, but not while a post still waits for it', async () => {
  const wallet = walletPays()
  await payFor('4')
  // Paid but still to be shared: the user gets the same red packet back, without a question or a
  // second payment.
  expect(await payFor('4', 'paid', true)).toMatchObject({ pot: 1, txHash: '1' })
  expect(confirmDuplicate).not.toHaveBeenCalled()
  expect(await payFor('4', 'paid')).toMatchObject({ pot: 2, txHash: '2' })
  expect(confirmDuplicate).toHaveBeenCalledWith(
    expect.stringMatching(/0\.25 BNB here at \d\d:\d\d/),
  )
  expect(wallet).toHaveBeenCalledTimes(2)
})

/**
 * Takes the first two stablecoins listed for BSC, each with its own address and decimals but the
 * amount '25' from `pay`.
 */
const [usdt, usdc] = (stablecoins.BSC ?? []).map(({ symbol, address, decimals }) => ({
  ...pay,
  symbol,
  token: address,
  decimals,
}))

// Each row gives the confirmed price, what the service changes in it and whether a payment may
// follow. The last two rows change nothing, so comparing both sides finds no difference, and only
// the check of the token's identity can stop them.
test.each([
  ['for the confirmed price is paid', usdt, {}, true],
  ['for another amount is rejected', usdt, { amount: '1000' }, false],
  ['for another token is rejected', usdt, { token: usdc?.token }, false],
  ['refuses a token in place of a coin', pay, { token: usdc?.token }, false],
  ['refuses other decimals', usdt, { decimals: 2 }, false],
  ['refuses another chain', usdt, { chain: 'ETH' }, false],
  [
    'refuses a token that was listed under the name of another',
    { ...usdt, ...usdc, symbol: 'USDT' },
    {},
    false,
  ],
  ['refuses a token that was listed as the coin', { ...pay, symbol: 'USDC' }, {}, false],
])('a request of the service %s', async (_, price, changes, isPaid) => {
  const wallet = vi.mocked(sendToVault).mockResolvedValue({ txHash: '0x1', from: '' })
  const confirmed = price as typeof pay
  // Price and changes are part of the request, so no row continues with the red packet of another.
  await fundPot(signer, {
    kind: 'campaign',
    needsSharing: true,
    request: { price, changes },
    price: confirmed,
    create: async () => ({ pot: 1, pay: { ...confirmed, ...changes }, order: 'pot 1' }),
    fetchState: async () => 'unpaid',
  }).catch(() => {})
  // The error is swallowed above, so the number of sends decides: `Number(isPaid)` is 1 or 0.
  expect(wallet).toHaveBeenCalledTimes(Number(isPaid))
})
