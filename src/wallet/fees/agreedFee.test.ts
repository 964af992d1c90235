import { expect, test, vi } from 'vitest'
import { PAID_BEFORE } from '../../../workers/keyCommands'
import type { Agreed } from '../../../workers/signing/commands'

const asked: string[] = []
let says = '继续'
vi.mock('../../platform/alert', () => ({
  Alert: {
    alert(_: string, question: string, buttons: { text: string; onPress(): void }[]) {
      asked.push(question)
      buttons.find(({ text }) => text === says)?.onPress()
    },
  },
}))
vi.mock('../../i18n/i18n', () => ({
  translate: (_: string, text: string) => text,
  useI18n: { getState: () => ({ lang: 'zh' }) },
}))
const { payAgreed } = await import('./agreedFee')

test('a fee that rose and a payment that may count twice are agreed to one by one, or not paid', async () => {
  const pay = vi.fn(async ({ fee = 0, again }: Agreed) => {
    if (fee < 5) throw new Error('FEE_ROSE 5')
    if (!again) throw new Error(PAID_BEFORE)
    return 'paid'
  })
  expect(await payAgreed('ETH', 1, pay)).toBe('paid')
  expect(asked).toEqual([expect.stringContaining('网络费涨了'), PAID_BEFORE])

  says = '取消'
  for (const fee of [1, 5]) await expect(payAgreed('ETH', fee, pay)).rejects.toThrow('取消')
  expect(asked.length).toBe(4)
})
