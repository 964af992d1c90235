import { useEffect, useRef, useState } from 'react'
import { keyPageFailure } from '../../../workers/failures'
import { useSessionOf } from '../../account/session'
import type { WalletRecord } from '../../account/sessionState'
import type { GasRequest } from '../../api/wallet'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { humanError } from '../../ui/humanError'
import { useToday } from '../../ui/useNow'
import { trustPaid } from '../contacts/trustedAddresses'
import { UNPROVED_NAME } from '../contacts/useKnownName'
import type { Sponsorship } from '../fees/useSponsorship'
import { paidBeforeText } from '../records/paidBefore'
import type { TxRecord } from '../records/txRecords'
import { chainSignable } from '../signable'
import { type Findings, findingsOn } from './findingsOn'
import { amountError, type SendLimits } from './rules/amount'
import type { ChosenAsset } from './rules/source'
import { sendTransfer, type Transfer } from './sendTransfer'
import type { Payee } from './useRecipient'

/** The same each time, so that nothing is drawn anew for it. */
const NOTHING_FOUND: Findings = { risk: {} }

type Stage = 'editing' | 'checking' | 'reviewing' | 'sending'

/** What the form says is to be paid. */
type Order = Pick<Transfer, 'from' | 'fee' | 'source'> & {
  wallet: WalletRecord | null
  asset: ChosenAsset
  amount: string | null
  tooMuch: string | null
  limits: SendLimits
  /** All there is, less the fee. */
  everything: boolean
  gas: Sponsorship
  gasRequest: GasRequest
  /** All that a check is about: an answer for anything else is dropped. */
  subject: string
}

type Outcome = {
  onSent: (tx: TxRecord) => void
  /** With the fee that the chain asks by now, where that is far more than the estimate. */
  onRefused: (neededFee?: number) => void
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
  const { wallet, asset, amount, limits, gas, subject } = order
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

  const refuseFamily = () =>
    Alert.alert(
      t('无法转账'),
      t('本设备没有该链的私钥,无法在此转账或签名。请导入该钱包对应链的私钥或助记词后再操作。'),
      [
        { text: t('取消'), style: 'cancel' },
        { text: t('去导入'), onPress: () => openOnboarding('import') },
      ],
    )

  /** The button under the form: checks, then opens the sheet. */
  async function review() {
    if (stage !== 'editing') return
    setError('')
    if (chainSignable(wallet, asset.chain) === false) return refuseFamily()
    if (formatError) {
      payee.touch()
      return payee.fitting ? setError(formatError) : undefined // else the field says it
    }
    if (deviceRisk.block || order.tooMuch) return

    setAccepted([])
    setFindings(NOTHING_FOUND)
    setStage('checking')
    const found = await findingsOn({
      userId: user?.id,
      walletId: wallet?.id ?? 0,
      chain: asset.chain,
      symbol: asset.symbol,
      tokenAddress: asset.tokenAddress,
      to,
      amount: amount ?? '0',
    })
    if (latestSubject.current !== subject) return setStage('editing')
    setFindings(found)
    if (found.risk.block) {
      setError(t(found.risk.block))
      setStage('editing')
    } else setStage('reviewing')
  }

  const today = useToday()
  const warnings = [
    recipient.unproved ? UNPROVED_NAME : undefined,
    deviceRisk.warn ?? risk.warn,
    former && !instead
      ? paidBeforeText({ ...former, at: former.ts, became: 'unknown' }, today)
      : undefined,
  ].filter((text) => text !== undefined)
  const acknowledged = warnings.every((text) => accepted.includes(text))

  /** Runs every rule once more, then signs. */
  async function confirm() {
    if (stage !== 'reviewing' || gas.quoting || !acknowledged) return
    setError('')
    if (!user || !wallet) return setError(t('钱包未就绪,请稍候重试'))
    const refusal =
      formatError ||
      (deviceRisk.block && t(deviceRisk.block)) ||
      amountError(amount, limits, { sponsored: gas.isSponsored }, t)
    if (refusal || !amount) return setError(refusal || t('请输入金额'))

    setStage('sending')
    if ((await ensureShareChecked(wallet.id)) === false) {
      setError(t('本设备未持有该钱包的密钥分片,无法转账,请先恢复钱包。'))
      return setStage('reviewing')
    }
    let isSigned = false
    try {
      const tx = await sendTransfer(
        {
          userId: user.id,
          wallet,
          asset,
          to: to.trim(),
          toName: recipient.name,
          amount,
          from: order.from,
          fee: order.fee,
          again: instead ? 'instead' : Boolean(former),
          source: order.source,
          sponsorship: gas.isSponsored ? order.gasRequest : undefined,
        },
        () => {
          gas.setWanted(false)
          throw new Error('本次暂不可代付,可自付手续费继续')
        },
        () => {
          isSigned = true
        },
      )
      if (gas.isSponsored) gas.askStatus() // one free transfer less
      await trustPaid(user.id, to, recipient.name)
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
      setStage(code === 'HAS_ARRIVED' ? 'editing' : 'reviewing')
      onRefused(facts.fee)
      // After a time-out the money may be gone all the same.
      void refreshBalances()
    }
  }

  return {
    stage,
    gas: {
      ...gas,
      setWanted: (wanted: boolean) => {
        setError('') // the last refusal may have been about the fee
        gas.setWanted(wanted)
      },
    },
    warnings,
    unchecked: risk.unchecked,
    instead,
    setInstead: (instead: boolean) => setFindings((found) => ({ ...found, instead })),
    acknowledged,
    setAcknowledged: (yes: boolean) => setAccepted(yes ? warnings : []),
    error,
    review,
    confirm,
    closeSheet: () => {
      if (stage === 'reviewing') setStage('editing')
    },
  }
}
