/*
 * Checks when a payment asks the user, what it asks, and which attempts reach the key page. A fake
 * dialog records each question and at once presses the button named by `answer`. `questions`,
 * `answer` and `duringQuestion` are shared by the tests and keep their values, so a test sets what
 * it depends on before it pays. The first tests pass their own `pay` to `payAgreed`, the last ones
 * go through `sendTransfer` and `callContract` with a replaced `mpc2.call`.
 */
import { toHex } from 'viem'
import { expect, test, vi } from 'vitest'
import { KeyPageError } from '../../../workers/failures'
import type { Agreed } from '../../../workers/signing/args'
import type { WalletRecord } from '../../account/sessionState'
import { notifySessionChange } from '../../api/sessionGuard'
import { Gas } from '../../api/wallet'

const questions: string[] = []
let answer = '继续'
/**
 * Runs while the dialog is open, before the answer.
 */
let duringQuestion = () => {}
// Vitest moves this call above the imports, so the factory may use the variables above only inside
// `alert`, which runs during the tests.
vi.mock('../../platform/alert', () => ({
  Alert: {
    alert(_: string, question: string, buttons: { text: string; onPress(): void }[]) {
      questions.push(question)
      duringQuestion()
      buttons.find(({ text }) => text === answer)?.onPress()
    },
  },
}))
// Source texts come back unchanged, so the tests can compare them and find the button by its
// Chinese label.
vi.mock('../../i18n/i18n', () => ({
  translated: (text: string) => text,
}))
const { ensureConfirmed, payAgreed } = await import('./agreedFee')
const { sendTransfer } = await import('../send/sendTransfer')
const { callContract } = await import('./callContract')
const { mpc2 } = await import('../../account/keys/bridge')

const FEE_ROSE = new KeyPageError('FEE_ROSE', 'dearer', { fee: 5 })
/**
 * Has no `paid` facts, so the question is the message of the error itself.
 */
const PAID_BEFORE = new KeyPageError('PAID_BEFORE', 'paid before')

// The key page checks either the fee or earlier payments first.
test.each([
  [FEE_ROSE, PAID_BEFORE],
  [PAID_BEFORE, FEE_ROSE],
])('a higher fee and a possible duplicate need separate confirmations', async (...refusals) => {
  // Accepts a payment only with a fee limit of at least 5 and with `again`. Until then it throws
  // the first refusal that isn't settled, in the order of the test case.
  const pay = async ({ fee = 0, again }: Agreed) => {
    const refusal = refusals.find((error) => !(error === FEE_ROSE ? fee >= 5 : again))
    if (refusal) throw refusal
    return 'paid'
  }
  questions.length = 0
  answer = '继续'
  // In the first order, the attempts are fee 1, fee 5, then fee 5 with `again`. In the second,
  // they are fee 1, fee 1 with `again`, then fee 5, where `again` must survive the restart with
  // the higher fee.
  expect(await payAgreed('ETH', 1, pay)).toBe('paid')
  const risen = expect.stringContaining('网络费涨了')
  expect(questions).toEqual(
    refusals.map((refusal) => (refusal === FEE_ROSE ? risen : 'paid before')),
  )

  answer = '取消'
  // Each of the two payments stops at its first question, which adds two to the two from above.
  for (const fee of [1, 5]) await expect(payAgreed('ETH', fee, pay)).rejects.toThrow('取消')
  expect(questions.length).toBe(4)
})

test('asks about an equal payment after the question about another amount', async () => {
  answer = '继续'
  questions.length = 0
  const pay = vi
    .fn()
    .mockRejectedValueOnce(new KeyPageError('OTHER_ARRIVED', 'another'))
    .mockRejectedValueOnce(PAID_BEFORE)
    .mockResolvedValue('paid')
  expect(await payAgreed('ETH', 1, pay)).toBe('paid')
  expect(questions).toEqual(['another', 'paid before'])
  // Consent to the other amount leaves `again` unset. Otherwise the second attempt would skip the
  // question about an equal payment.
  expect(pay.mock.calls.map(([{ again }]) => again)).toEqual([undefined, undefined, true])
})

test.each([
  ['a usual fee needs no confirmation', 0.001, 0],
  ['a high fee needs a confirmation', 0.1, 1],
])('without an estimate, %s', async (_, needed, count) => {
  answer = '继续'
  questions.length = 0
  // The first attempt has no limit, counts as 0 and is refused with the needed fee.
  // `defaultMaxFee` accepts 0.001, so the retry needs no question, but not 0.1.
  const pay = async ({ fee = 0 }: Agreed) => {
    if (fee < needed) throw new KeyPageError('FEE_ROSE', 'dearer', { fee: needed })
    return 'paid'
  }
  expect(await payAgreed('ETH', undefined, pay)).toBe('paid')
  expect(questions.length).toBe(count)
})

test('consent in one session does not count in the next', async () => {
  answer = '继续'
  // The button for consent is pressed, but the session has changed by then, so `agrees` returns
  // false.
  duringQuestion = notifySessionChange
  const pay = vi.fn().mockRejectedValue(FEE_ROSE)
  await expect(payAgreed('ETH', 1, pay)).rejects.toThrow('取消')
  pay.mockRejectedValue(PAID_BEFORE)
  await expect(payAgreed('ETH', 1, pay)).rejects.toThrow('取消')
  expect(pay).toHaveBeenCalledTimes(2)
  await expect(ensureConfirmed('Swap?', 'Only on trust')).rejects.toThrow('取消')
  duringQuestion = () => {}

  // A failure that arrives after a session change isn't retried either.
  for (const failure of [new KeyPageError('FEE_ROSE', 'usual', { fee: 0.001 }), PAID_BEFORE]) {
    // The usual fee raises no question, and the dialog about the duplicate opens only after the
    // change, so its own guard notices nothing. Only the guards taken before the attempt stop the
    // retry.
    const pay = vi.fn(async () => {
      notifySessionChange()
      throw failure
    })
    await expect(payAgreed('ETH', undefined, pay)).rejects.toThrow('取消')
    expect(pay).toHaveBeenCalledTimes(1)
  }
})

test('asks before a payment that was promised to be free costs a fee', async () => {
  answer = '取消'
  questions.length = 0
  const call = vi.fn(async (_: string, { fee }: Agreed) => {
    throw new KeyPageError('FEE_ROSE', 'dearer', { fee: fee ? 0 : 5 })
  })
  vi.spyOn(Gas, 'authorize').mockResolvedValue({ ok: false })
  vi.spyOn(mpc2, 'call').mockImplementation(call as never)
  const wallet = { id: 7, label: '', addresses: {} } as WalletRecord
  const transfer = {
    ...{ userId: 1, wallet, to: '0x2', amount: '1', from: '0x1' },
    asset: { chain: 'ETH', symbol: 'ETH', tokenAddress: '' },
    sponsorship: { chain: 'ETH' },
  }
  await expect(sendTransfer(transfer, () => {})).rejects.toThrow('取消')
  // The one attempt had a limit of 0. The refused question about the fee of 5 prevents a second.
  expect(call.mock.calls.map(([, { fee }]) => fee)).toEqual([0])
  expect(questions.length).toBe(1)
  // A sheet with a displayed fee asks in its own way.
  const ask = () => {
    throw new Error('Pay it yourself?')
  }
  await expect(sendTransfer({ ...transfer, fee: 5 }, ask)).rejects.toThrow('yourself')
  // Still the one call of the first transfer: `ask` throws before anything reaches the key page.
  expect(call).toHaveBeenCalledOnce()
})

test.each([
  ['a usual fee', 60_000, 0],
  ['the fee of a contract that wastes gas', 30_000_000, 1],
])('without a fee on the sheet, %s is confirmed only if it is high', async (_, gas, count) => {
  // Any question is declined, so the payment succeeds only if nothing is asked.
  answer = '取消'
  questions.length = 0
  const results = { eth_estimateGas: toHex(gas), eth_maxPriorityFeePerGas: toHex(1e9) }
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (_url, init) => {
    const { method } = JSON.parse(String(init?.body)) as { method: keyof typeof results }
    return Response.json({ result: results[method] ?? { baseFeePerGas: toHex(1e9) } })
  })
  const call = vi.fn(async (_: string, { fee = 0 }: Agreed) => {
    // At 2 gwei, 60,000 gas cost 0.00012 and 30,000,000 cost 0.06. The small estimate is sent as
    // the limit and accepted. The large one is dropped by `defaultMaxFee`, so the call arrives
    // without a limit, is refused and leads to the question.
    if (!fee) throw new KeyPageError('FEE_ROSE', 'dearer', { fee: (gas * 2) / 1e9 })
    return { txHash: '0x1' }
  })
  vi.spyOn(mpc2, 'call').mockImplementation(call as never)
  const claim = { chain: 'BSC', from: '0x1', to: '0x2', data: '0xfda0966e', terms: { pays: [] } }
  const paid = callContract({ ...claim, userId: 1, walletId: 7 }).then(() => 'paid')
  expect(await paid.catch(() => 'not paid')).toBe(count ? 'not paid' : 'paid')
  expect(questions.length).toBe(count)
})
