import { KeyPageError, keyPageFailure } from '../../../workers/failures'
import type { Agreed } from '../../../workers/signing/args'
import { sessionGuard } from '../../api/sessionGuard'
import { dispSym } from '../../chains/catalogue'
import { chainRecord } from '../../chains/chainTable'
import { formatCost } from '../../format/amounts'
import { translated as t } from '../../i18n/i18n'
import { askToConfirm as agreesTo } from '../../ui/dialogs'
import { withOpenPrompt } from '../../ui/openPrompt'
import { findNetwork } from '../pickers/customNetworks'
import { duplicateWarning } from '../records/duplicateWarning'

/** So many times what a chain's fees usually come to, and what that is where its record has no figure. */
const UNSEEN_TIMES = 5
const USUAL_FEES = { BTC: 0.00005, other: 0.001 }

/**
 * The fee that somebody agrees to who is not shown one: an estimate, unless it is unusual. A contract can
 * burn whatever its caller has, and mint something of it for its maker. Then the figure is asked about.
 */
export function defaultMaxFee(chain: string, estimate?: number): number | undefined {
  const { swapReserve, native } = chainRecord(chain) ?? {}
  const usual = swapReserve ?? USUAL_FEES[native === 'BTC' ? native : 'other']
  const most = UNSEEN_TIMES * usual
  return estimate !== undefined && estimate <= most ? estimate : undefined
}

/**
 * Pays for no more than the fee that is known, or that its user agrees to when it has risen, and only
 * once, unless its user wants the same again.
 */
export async function payAgreed<Answer>(
  chain: string,
  fee: number | undefined,
  pay: (agreed: Agreed) => Promise<Answer>,
): Promise<Answer> {
  const isSameSession = sessionGuard()
  let again: Agreed['again']
  const tryToPay = (agreed: Agreed) => {
    again = agreed.again
    return pay(agreed)
  }
  try {
    return await payUnlessDuplicate({ fee }, tryToPay)
  } catch (failure) {
    const { code, facts } = keyPageFailure(failure)
    const risen = code === 'FEE_ROSE' && facts.fee
    if (!risen) throw failure
    // Without an estimate a usual fee needs no question either.
    if (fee !== undefined || defaultMaxFee(chain, risen) === undefined) {
      await ensureFeeAgreed(
        chain,
        risen,
        fee ? '网络费涨了。请核对新的网络费,再确认一次。' : undefined,
      )
    }
    if (!isSameSession()) throw cancelled()
    // Whoever has agreed to pay twice is not asked that once more.
    return payAgreed(chain, risen, (agreed) => pay({ again, ...agreed }))
  }
}

/** Fails unless the user agrees to pay so much of the chain's coin for a transaction. */
export async function ensureFeeAgreed(
  chain: string,
  fee: number,
  question = '这笔交易要付这么多网络费。确认后才会签名。',
): Promise<void> {
  const amount = `≈\u00a0${formatCost(fee)}\u00a0${dispSym(findNetwork(chain)?.native)}` // on one line
  if (!(await agrees(`${t('网络手续费')} ${amount}`, question))) throw cancelled()
}

/** Pays once. While a payment before may still count beside it, its user has to want both. */
export async function payUnlessDuplicate<Answer>(
  agreed: Agreed,
  pay: (agreed: Agreed) => Promise<Answer>,
): Promise<Answer> {
  const isSameSession = sessionGuard()
  try {
    return await pay(agreed)
  } catch (failure) {
    const { code, facts } = keyPageFailure(failure)
    const isOther = code === 'OTHER_ARRIVED'
    if (!isOther && code !== 'PAID_BEFORE' && code !== 'WAITS_FOR_THIS') throw failure
    await confirmDuplicate(facts.paid ? duplicateWarning(facts.paid) : Object(failure).message)
    if (!isSameSession()) throw cancelled()
    // Whoever wants both has not said that the same may be paid twice.
    return isOther ? payUnlessDuplicate(agreed, pay) : pay({ ...agreed, again: true })
  }
}

/** Fails unless the user wants to pay although the same was paid before. */
export const confirmDuplicate = (question: string) => ensureConfirmed('再付一次?', question)

/** Fails unless the user goes on. Both are Chinese source texts. */
export async function ensureConfirmed(title: string, question: string): Promise<void> {
  if (!(await agrees(t(title), question))) throw cancelled()
}

/** Like a finger that was not laid on: sites tell a refusal from a failure. */
const cancelled = () => new KeyPageError('NOT_CONFIRMED', '你取消了操作')

async function agrees(title: string, question: string): Promise<boolean> {
  const isSameSession = sessionGuard()
  const answer = await withOpenPrompt(() => agreesTo(title, t(question), t('继续')))
  return answer && isSameSession()
}
