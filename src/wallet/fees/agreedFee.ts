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

/**
 * The accepted multiple of a chain's usual fee, and the usual fee of chains without one in their
 * record.
 */
const MAX_FEE_FACTOR = 5
const USUAL_FEES = { BTC: 0.00005, other: 0.001 }

/**
 * Returns the maximum fee if no screen shows one: the estimate, unless it is unusually high. A
 * malicious contract can waste its caller's gas, so the app asks in that case.
 */
export function defaultMaxFee(chain: string, estimate?: number): number | undefined {
  const { swapReserve, native } = chainRecord(chain) ?? {}
  const usualFee = swapReserve ?? USUAL_FEES[native === 'BTC' ? native : 'other']
  const maxUsualFee = MAX_FEE_FACTOR * usualFee
  return estimate !== undefined && estimate <= maxUsualFee ? estimate : undefined
}

/**
 * Pays with the known fee as the limit. Asks the user if it has risen, or if an equal payment
 * exists.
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
    // A usual fee needs no question, even without an estimate.
    if (fee !== undefined || defaultMaxFee(chain, risen) === undefined) {
      await ensureFeeAgreed(
        chain,
        risen,
        fee ? '网络费涨了。请核对新的网络费,再确认一次。' : undefined,
      )
    }
    if (!isSameSession()) throw cancelled()
    // Keep the user's consent to pay twice.
    return payAgreed(chain, risen, (agreed) => pay({ again, ...agreed }))
  }
}

/** Fails unless the user accepts this fee, in the chain's coin. */
export async function ensureFeeAgreed(
  chain: string,
  fee: number,
  question = '这笔交易要付这么多网络费。确认后才会签名。',
): Promise<void> {
  const amount = `≈\u00a0${formatCost(fee)}\u00a0${dispSym(findNetwork(chain)?.native)}` // on one line
  if (!(await agrees(`${t('网络手续费')} ${amount}`, question))) throw cancelled()
}

/** Pays, and asks first if an equal payment may still be confirmed. */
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
    // This consent is about another amount, not about paying the same twice.
    return isOther ? payUnlessDuplicate(agreed, pay) : pay({ ...agreed, again: true })
  }
}

/** Fails unless the user wants to pay again. */
export const confirmDuplicate = (question: string) => ensureConfirmed('再付一次?', question)

/** Fails unless the user continues. Both are Chinese source texts. */
export async function ensureConfirmed(title: string, question: string): Promise<void> {
  if (!(await agrees(t(title), question))) throw cancelled()
}

/** The same code as for a cancelled fingerprint, because sites distinguish it from failures. */
const cancelled = () => new KeyPageError('NOT_CONFIRMED', '你取消了操作')

async function agrees(title: string, question: string): Promise<boolean> {
  const isSameSession = sessionGuard()
  const answer = await withOpenPrompt(() => agreesTo(title, t(question), t('继续')))
  return answer && isSameSession()
}
