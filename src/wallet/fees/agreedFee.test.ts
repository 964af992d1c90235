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

const RISEN = 'FEE_ROSE 5'

// Chains look at the fee first, or at what was paid before.
test.each([
  [RISEN, PAID_BEFORE],
  [PAID_BEFORE, RISEN],
])(
  'a fee that rose and a payment that may count twice are agreed to one by one, or not paid',
  async (...refusals) => {
    const pay = async ({ fee = 0, again }: Agreed) => {
      const isMet: Record<string, boolean> = { [RISEN]: fee >= 5, [PAID_BEFORE]: Boolean(again) }
      const refusal = refusals.find((one) => !isMet[one])
      if (refusal) throw new Error(refusal)
      return 'paid'
    }
    asked.length = 0
    says = '继续'
    expect(await payAgreed('ETH', 1, pay)).toBe('paid')
    const risen = expect.stringContaining('网络费涨了')
    expect(asked).toEqual(refusals.map((refusal) => (refusal === RISEN ? risen : refusal)))

    says = '取消'
    for (const fee of [1, 5]) await expect(payAgreed('ETH', fee, pay)).rejects.toThrow('取消')
    expect(asked.length).toBe(4)
  },
)
