import { useEffect, useMemo, useRef, useState } from 'react'
import { keyPageFailure } from '../../../workers/failures'
import { useSessionOf } from '../../account/session'
import type { WalletAddress } from '../../api/account'
import { dispSym, getChain, isEvmChain } from '../../chains/catalogue'
import { amountChars, cutAmount, decimalText, parseAmount } from '../../format/amounts'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { humanError } from '../../ui/humanError'
import { trustAddress } from '../contacts/trustedAddresses'
import { UNPROVED_NAME } from '../contacts/useKnownName'
import { lacksFeeCoin } from '../fees/lacksFeeCoin'
import { useSponsorship } from '../fees/useSponsorship'
import { paidBeforeText } from '../records/paidBefore'
import type { TxRecord } from '../records/txRecords'
import { chainSignable } from '../signable'
import { type Findings, findingsOn } from './findingsOn'
import {
  amountError,
  findHolding,
  isNativeCoin,
  maxAmount,
  overBalance,
  sendLimits,
} from './rules/amount'
import {
  nativeAsset,
  payingAddress,
  payingChain,
  sourceAddresses,
  walletChains,
} from './rules/source'
import { sendTransfer, sponsorRequest } from './sendTransfer'
import { useAsset } from './useAsset'
import { useFee } from './useFee'
import { useRecipient } from './useRecipient'

/** The same each time, so that nothing is drawn anew for it. */
const NOTHING_FOUND: Findings = { risk: {} }

type Stage = 'editing' | 'checking' | 'reviewing' | 'sending'

/** Everything the user has entered so far, what it means, and what may happen next. */
export function useSendDraft(onSent: (tx: TxRecord) => void) {
  const t = useT()
  const { user, wallet, balances, refreshBalances, ensureShareChecked, openOnboarding } =
    useSessionOf(
      'user',
      'wallet',
      'balances',
      'refreshBalances',
      'ensureShareChecked',
      'openOnboarding',
    )
  const chains = useMemo(() => (wallet ? walletChains(wallet) : []), [wallet])
  const { asset, setAsset, pickAsset, pickChain, picked } = useAsset(chains)
  const { chain, symbol, tokenAddress } = asset
  const [typed, setTyped] = useState('')
  /** For which coin of which wallet "MAX" was tapped: its amount follows what the fee leaves. */
  const [emptied, setEmptied] = useState('')
  const coin = [wallet?.id, chain, symbol, tokenAddress].join(' ')
  const everything = emptied === coin
  const [chosenSource, setChosenSource] = useState<string>()
  const [{ risk, former, instead }, setFindings] = useState(NOTHING_FOUND)
  /** The warnings that the user has accepted: one that comes late is none of them. */
  const [accepted, setAccepted] = useState<string[]>([])
  const [error, setError] = useState('')
  const [stage, setStage] = useState<Stage>('editing')
  const [failures, setFailures] = useState(0)
  /** What the chain asks by now, where that is far more than the estimate. */
  const [newFee, setNewFee] = useState(0)

  const sources = wallet ? sourceAddresses(wallet, chain) : []
  const source = payingAddress(wallet ?? {}, chain, chosenSource)
  const from = source.address
  const payee = useRecipient(asset, from, chains)
  const { to, setTo, recipient, deviceRisk, formatError, fitting, addressPasses } = payee
  const native = isNativeCoin(asset)
  const estimate = useFee({
    chain,
    symbol,
    isNative: native,
    from,
    to,
    contract: tokenAddress,
    round: failures,
  })
  // A whole balance pays for every coin it consists of.
  const wholeBalance = Math.max(estimate?.wholeBalance ?? estimate?.amount ?? 0, newFee)
  const feeAmount = everything ? wholeBalance : Math.max(estimate?.amount ?? 0, newFee)
  const fee = estimate && { ...estimate, amount: feeAmount, wholeBalance }
  const paid = { ...asset, chain: payingChain(chain, source) }
  const gasRequest = {
    chain,
    estGasNative:
      fee && dispSym(fee.symbol) === dispSym(getChain(chain)?.native)
        ? (decimalText(fee.amount) ?? undefined)
        : undefined,
    toAddress: to.trim() || undefined,
    tokenAddress: tokenAddress || undefined,
  }
  const lacksCoin = !native && !!fee && lacksFeeCoin(balances, chain, fee.amount, from)
  const gas = useSponsorship({
    request: {
      ...sponsorRequest({ ...gasRequest, from, walletId: wallet?.id ?? 0 }),
      biz: 'transfer',
    },
    canBe: !(chain === 'TRX' && native),
    isTaken: ({ freeLeft = 0, balanceUsd = 0 }) => lacksCoin && freeLeft + balanceUsd > 0,
  })
  const limits = sendLimits(balances, paid, fee, from)
  const holding = findHolding(balances, paid)
  const most = everything ? maxAmount(limits, gas.isSponsored) : null
  const typedAmount = most ?? typed
  const decimals = asset.decimals ?? holding?.tokenDecimals
  const whole = parseAmount(typedAmount)
  const amount = whole && decimals !== undefined ? cutAmount(whole, decimals) : whole

  const verified = holding?.verified !== false
  const unitPrice = holding && holding.amount > 0 ? holding.usd / holding.amount : 0
  const amountUsd = unitPrice * Number(amount ?? 0) || 0

  // A scanned address comes without its network, but most fit only their own.
  useEffect(() => {
    if (fitting && !picked && !typedAmount) setAsset(fitting)
  }, [fitting?.chain, picked, typedAmount])

  const feeCoin = findHolding(balances, nativeAsset(chain))
  const feeUsd = fee && feeCoin?.amount ? (fee.amount * feeCoin.usd) / feeCoin.amount : 0
  // Until the recipient is known, some fees are guessed too high.
  const lacksFee = lacksCoin && !gas.isSponsored && addressPasses

  // What was checked is exactly this; an answer for anything else is dropped.
  const subject = JSON.stringify([wallet?.id, asset, to.trim(), typed, everything, from])
  const latestSubject = useRef(subject)
  latestSubject.current = subject

  useEffect(() => {
    setError('')
    setFindings(NOTHING_FOUND)
    // A link may change the recipient under the open sheet, which says that it was checked, and money
    // that arrives changes what "everything" is.
    setStage((stage) => (stage === 'reviewing' ? 'editing' : stage))
  }, [wallet?.id, chain, symbol, tokenAddress, to, typed, everything && limits.available])

  useEffect(() => setChosenSource(undefined), [chain, wallet?.id])
  useEffect(() => setNewFee(0), [chain, tokenAddress, to, typed, everything])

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
    if (chainSignable(wallet, chain) === false) return refuseFamily()
    if (formatError) {
      payee.touch()
      return fitting ? setError(formatError) : undefined // else the field says it
    }
    if (deviceRisk.block) return
    if (overBalance(amount, limits, t)) return

    setAccepted([])
    setFindings(NOTHING_FOUND)
    setStage('checking')
    const found = await findingsOn({
      userId: user?.id,
      walletId: wallet?.id ?? 0,
      chain,
      symbol,
      tokenAddress,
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

  const warnings = [
    recipient.unproved ? UNPROVED_NAME : undefined,
    deviceRisk.warn ?? risk.warn,
    former && !instead
      ? paidBeforeText({ ...former, at: former.ts, became: 'unknown' })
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
          from,
          fee: fee?.amount,
          again: instead ? 'instead' : Boolean(former),
          source: sources.length > 1 ? { fromAddress: from, subtype: source.subtype } : undefined,
          sponsorship: gas.isSponsored ? gasRequest : undefined,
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
      await trustAddress(user.id, to, recipient.name)
      setTyped('')
      setEmptied('')
      setTo('')
      setStage('editing')
      onSent(tx)
    } catch (err) {
      // One more was agreed to. The node that refused it could still pass it on.
      if (isSigned && !instead) setFindings((found) => ({ ...found, former: undefined }))
      const { code, facts } = keyPageFailure(err)
      if (facts.fee) setNewFee(facts.fee)
      // "MAX" left just the fee that was shown, and leaves the one that is needed from now on.
      const needsMore = everything && code === 'TOO_LITTLE' && facts.fee
      setError(needsMore ? t('网络费涨了。请核对新的网络费,再确认一次。') : humanError(err))
      // Whoever wants to pay once more is asked anew, by a sheet that knows of it.
      setStage(code === 'HAS_ARRIVED' ? 'editing' : 'reviewing')
      // A fee that has risen meanwhile would fail every further try at sending everything.
      setFailures((count) => count + 1)
      // After a time-out the money may be gone all the same.
      void refreshBalances()
    }
  }

  return {
    wallet,
    chains,
    asset,
    pickAsset,
    pickChain,
    ...payee,
    /** Nobody has said yet on which network the recipient waits. */
    guessesNetwork: !picked && isEvmChain(chain),
    typedAmount,
    setTypedAmount: (text: string) => {
      setTyped(amountChars(text))
      setEmptied('')
    },
    amount,
    fillMax: () => {
      setTyped('') // else it would come back with the next coin
      setEmptied(coin)
    },
    availableOf: (source: WalletAddress) =>
      sendLimits(balances, { ...asset, chain: payingChain(chain, source) }, null, source.address)
        .available,
    sources,
    from,
    setChosenSource,
    fee,
    feeUsd,
    lacksFee,
    limits,
    verified,
    amountUsd,
    tooMuch: overBalance(amount, limits, t),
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
    stage,
    ready:
      !!amount &&
      amount !== '0' &&
      !overBalance(amount, limits, t) &&
      !lacksFee &&
      wallet?.hasLocalShare !== false,
    review,
    confirm,
    closeSheet: () => {
      if (stage === 'reviewing') setStage('editing')
    },
  }
}

export type SendDraft = ReturnType<typeof useSendDraft>
