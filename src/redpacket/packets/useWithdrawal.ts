import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { keyPageFailure } from '../../../workers/failures'
import { receivingAddress } from '../../account/checkedAddresses'
import { useSession } from '../../account/session'
import { type RedpacketBalance, type RedpacketClaim, Rp } from '../../api/redpacket'
import { sessionGuard } from '../../api/sessionGuard'
import { Gas, type GasQuote } from '../../api/wallet'
import { chainRecord } from '../../chains/chainTable'
import { normalAddress } from '../../chains/tokenKeys'
import { useT } from '../../i18n/i18n'
import { wait } from '../../platform/durations'
import { authorizeGas, settleGas } from '../../wallet/authorizeGas'
import { fmtRpHuman } from './amounts'
import { dropClaimHash, readClaimHash, storeClaimHash } from './claimHashes'
import { failText } from './claimTexts'
import { paymentErrText, rpErrKey, rpErrText } from './errorTexts'
import { sendClaim } from './signing'
import { useReceivers } from './useReceivers'
import { useRp } from './useRp'

type WithdrawalStep =
  /** Shows the receiving wallet. */
  | { at: 'pick'; isStarting?: boolean; error?: string }
  | { at: 'sign'; isSigning?: boolean; error?: string }
  /** The transaction was sent and is being reported. `error`: the report failed. */
  | { at: 'report'; error?: string }
  /** `fee` is absent if it is unknown. */
  | { at: 'nogas'; fee?: string; isFreeTomorrow?: boolean }
  | { at: 'wrongWallet' }
  | { at: 'chain' }
  | { at: 'pending' }
  | { at: 'review' }
  | { at: 'done' }
  | { at: 'error'; error: string }

const REPORT_PAUSES_MS = [0, 2000, 4000, 8000]
const CHECKS = 60
const CHECK_MS = 3000

/** Tolerance for price changes while the user reads the sheet. */
const MAX_FEE_RATIO = 1.2
const LIMIT_REACHED = ['INSUFFICIENT_BALANCE', 'OVER_DAILY_CAP', 'DAILY_BUDGET']

type MissingFee = { feeDisplay?: string; nativeSymbol?: string; quote: GasQuote | null }

const lacking = ({ feeDisplay, nativeSymbol = '', quote }: MissingFee): WithdrawalStep => ({
  at: 'nogas',
  fee: feeDisplay && fmtRpHuman(feeDisplay, nativeSymbol),
  isFreeTomorrow: LIMIT_REACHED.includes(quote?.code ?? ''),
})

/** Withdraws a balance to the chosen wallet, or continues a pending withdrawal. */
export function useWithdrawal(balance: RedpacketBalance, resumed: RedpacketClaim | null) {
  const t = useT()
  const active = useSession((session) => session.wallet)
  const receivers = useReceivers(balance)
  const nativeSymbol = chainRecord(balance.chain)?.native ?? ''
  const loadBalances = useRp((rp) => rp.loadBalances)
  const [step, setStep] = useState<WithdrawalStep>({ at: 'pick' })
  const [claim, setClaim] = useState<RedpacketClaim | null>(resumed)
  /** The conditions under which the service pays the network fee. */
  const [sponsorship, setSponsorship] = useState<GasQuote | null>(null)
  /** The usual network fee in dollars. Null if the fee is unknown, or if the wallet may not be able to pay it. */
  const [feeUsd, setFeeUsd] = useState<number | null>()
  const isMounted = useRef(true)
  // Prevents a second tap before the button is disabled.
  const isBusy = useRef(false)

  // A pending withdrawal has to continue with its own wallet.
  const wallet = claim ? active : receivers.chosen?.wallet
  const address = claim
    ? receivingAddress(active, balance.chain)
    : (receivers.chosen?.address ?? '')
  const latestAddress = useRef(address)
  latestAddress.current = address

  const isOwn = (target: string) => !!address && normalAddress(target) === normalAddress(address)

  /** Returns the network fee if the wallet surely can't pay it. */
  async function missingFee(payer: string) {
    const fee = await Rp.claimPreflight(balance.tokenId, payer).catch(() => null)
    const isMissing = !!fee && !fee.enough && !fee.unknown
    const gas = { chain: balance.chain, biz: 'dapp' as const, estGasNative: fee?.feeDisplay }
    const quote = isMissing ? await Gas.quote(gas).catch(() => null) : null
    setSponsorship(quote?.ok ? quote : null)
    setFeeUsd(fee?.unknown ? null : (fee?.feeUsd ?? null))
    return isMissing ? { ...fee, gas, quote } : null
  }

  /** Checked in advance, because new users often have no coin for the fee. */
  async function checkFeeInAdvance() {
    const missing = address && (await missingFee(address))
    if (!missing || missing.quote?.ok || latestAddress.current !== address) return
    setStep((current) =>
      current.at === 'pick' && !current.isStarting ? lacking(missing) : current,
    )
  }

  /** Switches to the wallet of the pending withdrawal and continues. */
  async function switchTo(walletId: number) {
    await useSession.getState().switchWallet(walletId)
    showSignStep()
  }

  /** Starts a withdrawal and signs it. */
  async function start() {
    if (isBusy.current || !wallet || receivers.chosen?.problem) return
    isBusy.current = true
    setStep({ at: 'pick', isStarting: true })
    try {
      if (wallet.id !== active?.id) await useSession.getState().switchWallet(wallet.id)
      const missing = await missingFee(address)
      if (missing && !missing.quote?.ok) return setStep(lacking(missing))
      const started = await Rp.startClaim(balance.tokenId, address)
      void loadBalances()
      if (isMounted.current) await resume(started.claim, true)
    } catch (error) {
      setStep({ at: 'pick', error: rpErrText(error, t) })
    } finally {
      isBusy.current = false
    }
  }

  /** Continues a withdrawal from any state. */
  async function resume(open: RedpacketClaim, isAgreed = false): Promise<void> {
    setClaim(open)
    if (open.status === 'review') return setStep({ at: 'review' })
    if (!open.voucher) {
      if (!isDecided(open)) return void watch(open.id)
      return dropClaimHash(open.id)
    }

    const txHash = await readClaimHash(open.id)
    if (txHash && !open.failReason) return void report(open.id, txHash)
    if (txHash) await dropClaimHash(open.id)
    if (!isOwn(open.address)) return setStep({ at: 'wrongWallet' })
    if (isAgreed) return send(open)
    return showSignStep(t(failText(open.failReason)))
  }

  function showSignStep(error?: string) {
    const isKeyMissing = useSession.getState().wallet?.hasLocalShare === false
    const explanation =
      '收款钱包的密钥不在这台手机上。30 分钟后,这笔钱会退回你的红包余额,可以提取到别的钱包。'
    setStep(isKeyMissing ? { at: 'error', error: t(explanation) } : { at: 'sign', error })
  }

  async function sign() {
    if (isBusy.current || !claim?.voucher) return
    if (!isOwn(claim.address)) return setStep({ at: 'wrongWallet' })
    isBusy.current = true
    await send(claim)
    isBusy.current = false
  }

  /** Signs and sends the voucher. Never throws: errors are shown in the sheet. */
  async function send(claim: RedpacketClaim): Promise<void> {
    const { user } = useSession.getState()
    if (!user || !wallet) return
    const isSameSession = sessionGuard()
    setStep({ at: 'sign', isSigning: true })
    try {
      // If a response was lost, an earlier attempt may have paid out.
      const { claim: latest } = await Rp.claim(claim.id).catch(() => ({ claim }))
      if (!latest.voucher) return await resume(latest)
      const missing = await missingFee(latest.address)
      if (!isMounted.current) return
      const payer = { fromAddress: latest.address, walletId: wallet.id }
      const charge = missing?.quote?.chargeUsd ?? 0
      // Ask the user again if the fee has increased.
      if (charge > (sponsorship?.chargeUsd ?? 0) * MAX_FEE_RATIO) return setStep({ at: 'sign' })
      const gasId = missing?.quote?.ok && (await authorizeGas({ ...missing.gas, ...payer }))
      if (missing && !gasId) return setStep(lacking(missing))
      const { txHash } = await sendClaim({ user, wallet }, balance.chain, latest.voucher.call)
      await storeClaimHash(latest.id, txHash)
      if (gasId) settleGas(gasId, txHash)
      if (isSameSession()) void report(latest.id, txHash)
    } catch (error) {
      const { code, facts } = keyPageFailure(error)
      if (code === 'NO_FEE_COIN' || code === 'TOO_LITTLE') {
        setStep(lacking({ feeDisplay: facts.fee?.toString(), nativeSymbol, quote: null }))
      } else setStep({ at: 'sign', error: paymentErrText(error, t) })
    }
  }

  /** Continues after the sheet was closed, because the transaction was sent. */
  async function report(claimId: number, txHash: string) {
    const isSameSession = sessionGuard()
    setStep({ at: 'report' })
    for (const pauseMs of REPORT_PAUSES_MS) {
      await wait(pauseMs)
      if (!isSameSession()) return // the stored hash is reported next time
      try {
        const reported = await Rp.claimTx(claimId, txHash)
        await dropClaimHash(claimId)
        setClaim(reported.claim)
        return void watch(claimId)
      } catch (error) {
        if (!['badState', 'notFound', 'badTx'].includes(rpErrKey(error))) continue
        await dropClaimHash(claimId)
        void loadBalances()
        return setStep({ at: 'error', error: rpErrText(error, t) })
      }
    }
    const error = '交易已发出,但提交给服务器失败。请检查网络后重试提交,不需要再次签名。'
    return setStep({ at: 'report', error: t(error) })
  }

  async function reportAgain() {
    const txHash = claim && (await readClaimHash(claim.id))
    if (txHash) await report(claim.id, txHash)
    else setStep({ at: 'sign' })
  }

  async function watch(claimId: number) {
    setStep({ at: 'chain' })
    for (let check = 0; check < CHECKS; check += 1) {
      await wait(CHECK_MS)
      if (!isMounted.current) return
      const latest = (await Rp.claim(claimId).catch(() => null))?.claim
      if (latest && isDecided(latest)) return
    }
    setStep({ at: 'pending' })
  }

  /** Shows the result of a withdrawal. Returns false while it is pending. */
  function isDecided(latest: RedpacketClaim): boolean {
    setClaim(latest)
    const reason = failText(latest.failReason)
    switch (latest.status) {
      case 'confirmed':
        setStep({ at: 'done' })
        void loadBalances()
        return true
      case 'expired':
      case 'rejected': {
        const returned = '这次提取没有完成,金额已退回你的红包余额,可以重新提取'
        setStep({ at: 'error', error: t(reason || returned) })
        void loadBalances()
        return true
      }
      case 'signed':
        setStep({ at: 'sign', error: t(reason || '上一笔提取交易没有成功,可以重新领取。') })
        return true
      default:
        return false
    }
  }

  const begin = useEffectEvent(() => {
    if (resumed) void resume(resumed)
  })
  useEffect(() => {
    isMounted.current = true
    begin()
    return () => {
      isMounted.current = false
    }
  }, [])

  const checkFee = useEffectEvent((payer: string) => {
    if (!resumed) void checkFeeInAdvance()
    else if (payer) void missingFee(payer)
  })
  useEffect(() => checkFee(address), [address])

  return {
    step,
    claim,
    receivers,
    sponsorship,
    feeUsd,
    nativeSymbol,
    start,
    sign,
    switchTo,
    reportAgain,
  }
}
