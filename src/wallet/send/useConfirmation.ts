import { useEffect, useRef, useState } from 'react'
import { keyPageFailure } from '../../../workers/failures'
import { useSessionOf } from '../../account/session'
import type { WalletRecord } from '../../account/sessionState'
import { useT } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { useToday } from '../../ui/useNow'
import { trustAddress } from '../contacts/trustedAddresses'
import { duplicateWarning } from '../records/duplicateWarning'
import type { TxRecord } from '../records/txRecords'
import { chainSignable } from '../signable'
import type { Findings } from './checkPayment'
import type { Transfer } from './sendTransfer'
import type { Payee } from './useRecipient'

/** The same each time, so that nothing is drawn anew for it. */
const NOTHING_FOUND: Findings = { risk: {} }

type Stage = 'editing' | 'checking' | 'reviewing' | 'sending'

/** Who pays whom, now that it is agreed to. */
export type Agreed = Pick<Transfer, 'userId' | 'wallet' | 'to' | 'toName' | 'again'>

/** What is to leave the wallet. */
type Order = {
  wallet: WalletRecord | null
  chain: string
  /** All that a check is about: an answer for anything else is dropped. */
  subject: string
  /** What is found out before the sheet opens. */
  find: (userId?: number) => Promise<Findings>
  /** Looked at again right before it is signed: why it must not be, translated. */
  refusal: () => string | null | undefined | Promise<string | null | undefined>
  /** `onSigned` hears that it may count from now on. */
  pay: (agreed: Agreed, onSigned: () => void) => Promise<TxRecord>
  /** The form says already why it cannot be paid. */
  impossible?: boolean
  /** Nobody knows yet who pays the fee. */
  unsettled?: boolean
  /** All there is, less the fee. */
  everything?: boolean
}

type Outcome = {
  onSent: (tx: TxRecord) => void
  /** With the fee that the chain asks by now, where that is far more than the estimate. */
  onRefused?: (neededFee?: number) => void
}

/** From the button under the form to the signed payment: what is checked, warned of and agreed to. */
export function useConfirmation(order: Order, payee: Payee, { onSent, onRefused }: Outcome) {
  const t = useT()
  const { user, refreshBalances, ensureShareChecked, openOnboarding } = useSessionOf(
    'user',
    'refreshBalances',
    'ensureShareChecked',
    'openOnboarding',
  )
  const { wallet, subject } = order
  const { to, recipient, deviceRisk, formatError } = payee
  const [stage, setStage] = useState<Stage>('editing')
  const [{ risk, former, instead }, setFindings] = useState(NOTHING_FOUND)
  /** The warnings that the user has accepted: one that comes late is none of them. */
  const [accepted, setAccepted] = useState<string[]>([])
  const [error, setError] = useState('')

  const latestSubject = useRef(subject)
  latestSubject.current = subject

  useEffect(() => {
    setError('')
    setFindings(NOTHING_FOUND)
    // A link may change the recipient under the open sheet, which says that it was checked.
    setStage((stage) => (stage === 'reviewing' ? 'editing' : stage))
  }, [subject])

  async function refuseFamily() {
    const missing =
      '本设备没有该链的私钥,无法在此转账或签名。请导入该钱包对应链的私钥或助记词后再操作。'
    if (await askToConfirm(t('无法转账'), t(missing), t('去导入'))) openOnboarding('import')
  }

  /** The button under the form: checks, then opens the sheet. */
  async function review() {
    if (stage !== 'editing') return
    setError('')
    if (chainSignable(wallet, order.chain) === false) return refuseFamily()
    if (formatError) {
      payee.touch()
      return payee.fitting ? setError(formatError) : undefined // else the field says it
    }
    if (deviceRisk.block || order.impossible) return

    setAccepted([])
    setFindings(NOTHING_FOUND)
    setStage('checking')
    const found = await order.find(user?.id)
    if (latestSubject.current !== subject) return setStage('editing')
    setFindings(found)
    if (found.risk.block) {
      setError(t(found.risk.block))
      setStage('editing')
    } else setStage('reviewing')
  }

  const today = useToday()
  const warnings = [
    deviceRisk.warn ?? risk.warn,
    former && !instead
      ? duplicateWarning({ ...former, at: former.ts, became: 'unknown' }, today)
      : undefined,
  ].filter((text) => text !== undefined)
  const acknowledged = warnings.every((text) => accepted.includes(text))

  /** Back to the sheet, unless the form has something else by now: nobody has checked that. */
  const askAgain = () => setStage(latestSubject.current === subject ? 'reviewing' : 'editing')

  /** Runs every rule once more, then signs. */
  async function confirm() {
    if (stage !== 'reviewing' || order.unsettled || !acknowledged) return
    setError('')
    if (!user || !wallet) return setError(t('钱包未就绪,请稍候重试'))
    setStage('sending')
    const refusal =
      formatError ||
      (deviceRisk.block && t(deviceRisk.block)) ||
      (await order.refusal()) ||
      ((await ensureShareChecked(wallet.id)) === false &&
        t('本设备未持有该钱包的密钥分片,无法转账,请先恢复钱包。'))
    if (refusal) {
      setError(refusal)
      return askAgain()
    }
    let isSigned = false
    try {
      const tx = await order.pay(
        {
          userId: user.id,
          wallet,
          to: to.trim(),
          toName: recipient.name,
          again: instead ? 'instead' : Boolean(former),
        },
        () => {
          isSigned = true
        },
      )
      await trustAddress(user.id, to, recipient.name)
      setStage('editing')
      onSent(tx)
    } catch (err) {
      // One more was agreed to. The node that refused it could still pass it on.
      if (isSigned && !instead) setFindings((found) => ({ ...found, former: undefined }))
      const { code, facts } = keyPageFailure(err)
      // "MAX" left just the fee that was shown, and leaves the one that is needed from now on.
      const needsMore = order.everything && code === 'TOO_LITTLE' && facts.fee
      setError(needsMore ? t('网络费涨了。请核对新的网络费,再确认一次。') : humanError(err))
      // Whoever wants to pay once more is asked anew, by a sheet that knows of it.
      if (code === 'HAS_ARRIVED') setStage('editing')
      else askAgain()
      onRefused?.(facts.fee)
      // After a time-out the money may be gone all the same.
      void refreshBalances()
    }
  }

  return {
    stage,
    warnings,
    unchecked: risk.unchecked,
    instead,
    setInstead: (instead: boolean) => setFindings((found) => ({ ...found, instead })),
    acknowledged,
    setAcknowledged: (yes: boolean) => setAccepted(yes ? warnings : []),
    error,
    clearError: () => setError(''),
    review,
    confirm,
    closeSheet: () => {
      if (stage === 'reviewing') setStage('editing')
    },
  }
}
