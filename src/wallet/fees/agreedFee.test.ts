import { expect, test, vi } from 'vitest'
import { KeyPageError } from '../../../workers/failures'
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

const RISEN = new KeyPageError('FEE_ROSE', 'dearer', { fee: 5 })
const PAID_BEFORE = new KeyPageError('PAID_BEFORE', 'paid before')

// Chains look at the fee first, or at what was paid before.
test.each([
  [RISEN, PAID_BEFORE],
  [PAID_BEFORE, RISEN],
])(
  'a fee that rose and a payment that may count twice are agreed to one by one, or not paid',
  async (...refusals) => {
    const pay = async ({ fee = 0, again }: Agreed) => {
      const refusal = refusals.find((one) => !(one === RISEN ? fee >= 5 : again))
      if (refusal) throw refusal
      return 'paid'
    }
    asked.length = 0
    says = '继续'
    expect(await payAgreed('ETH', 1, pay)).toBe('paid')
    const risen = expect.stringContaining('网络费涨了')
    expect(asked).toEqual(refusals.map((refusal) => (refusal === RISEN ? risen : 'paid before')))

    says = '取消'
    for (const fee of [1, 5]) await expect(payAgreed('ETH', fee, pay)).rejects.toThrow('取消')
    expect(asked.length).toBe(4)
  },
)
