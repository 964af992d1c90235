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

/** A constant, so that its identity doesn't cause a render. */
const NOTHING_FOUND: Findings = { risk: {} }

type Stage = 'editing' | 'checking' | 'reviewing' | 'sending'

/** The confirmed payment. */
export type Agreed = Pick<Transfer, 'userId' | 'wallet' | 'to' | 'toName' | 'again'>

/** The payment to confirm, a transfer or an NFT. */
type Order = {
  wallet: WalletRecord | null
  chain: string
  /** Identifies everything that the user entered. Responses for an earlier subject are dropped. */
  subject: string
  /** Checks the payment before the sheet opens. */
  find: (userId?: number) => Promise<Findings>
  /** Called right before signing. Returns a translated reason not to sign. */
  refusal: () => string | null | undefined | Promise<string | null | undefined>
  /** Calls `onSigned` before the broadcast: from then on, the payment may be confirmed. */
  pay: (agreed: Agreed, onSigned: () => void) => Promise<TxRecord>
  /** The form already shows why it can't be paid. */
  isBlocked?: boolean
  /** Still loading whether the service pays the fee. */
  isLoading?: boolean
  /** The user tapped "MAX". */
  isWholeBalance?: boolean
}

type Outcome = {
  onSent: (tx: TxRecord) => void
  /** Called after a failure, with the new fee if it is far above the estimate. */
  onRefused?: (neededFee?: number) => void
}

/** Runs the checks of a payment, shows their warnings, and signs after the user has confirmed. */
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
  const [{ risk, pendingDuplicate, instead }, setFindings] = useState(NOTHING_FOUND)
  /** Warnings that the user has accepted. One that appears later needs another tick. */
  const [accepted, setAccepted] = useState<string[]>([])
  const [error, setError] = useState('')

  const latestSubject = useRef(subject)
  latestSubject.current = subject

  useEffect(() => {
    setError('')
    setFindings(NOTHING_FOUND)
    // A deep link can change the recipient while the sheet is open.
    setStage((stage) => (stage === 'reviewing' ? 'editing' : stage))
  }, [subject])

  async function refuseFamily() {
    const missing =
      '本设备没有该链的私钥,无法在此转账或签名。请导入该钱包对应链的私钥或助记词后再操作。'
    if (await askToConfirm(t('无法转账'), t(missing), t('去导入'))) openOnboarding('import')
  }

  /** Called by the button below the form. Opens the sheet if the checks pass. */
  async function review() {
    if (stage !== 'editing') return
    setError('')
    if (chainSignable(wallet, order.chain) === false) return refuseFamily()
    if (formatError) {
      payee.touch()
      return payee.fitting ? setError(formatError) : undefined // otherwise the field shows the error
    }
    if (deviceRisk.block || order.isBlocked) return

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
    pendingDuplicate && !instead
      ? duplicateWarning({ ...pendingDuplicate, at: pendingDuplicate.ts, became: 'unknown' }, today)
      : undefined,
  ].filter((text) => text !== undefined)
  const acknowledged = warnings.every((text) => accepted.includes(text))

  /** Reopens the sheet, unless the form has changed since the checks. */
  const askAgain = () => setStage(latestSubject.current === subject ? 'reviewing' : 'editing')

  /** Repeats the checks, then signs. */
  async function confirm() {
    if (stage !== 'reviewing' || order.isLoading || !acknowledged) return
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
          again: instead ? 'instead' : Boolean(pendingDuplicate),
        },
        () => {
          isSigned = true
        },
      )
      await trustAddress(user.id, to, recipient.name)
      setStage('editing')
      onSent(tx)
    } catch (err) {
      // The user has agreed to one more payment. This one counts, because the node may still relay
      // it.
      if (isSigned && !instead) setFindings((found) => ({ ...found, pendingDuplicate: undefined }))
      const { code, facts } = keyPageFailure(err)
      // "MAX" keeps back only the shown fee. The next try keeps back the new one.
      const needsMore = order.isWholeBalance && code === 'TOO_LITTLE' && facts.fee
      setError(needsMore ? t('网络费涨了。请核对新的网络费,再确认一次。') : humanError(err))
      // The next review asks again, because the first payment is now confirmed.
      if (code === 'HAS_ARRIVED') setStage('editing')
      else askAgain()
      onRefused?.(facts.fee)
      // The payment may have been sent despite a timeout.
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
