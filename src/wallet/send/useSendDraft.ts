/*
 * Combines asset, recipient, fee, sponsorship and confirmation into one state for the send form.
 * The order of the derivations matters: asset and source address lead to the fee, the fee shows
 * whether the fee coin is short, that steers sponsorship, and both set the limits and the "MAX"
 * amount. The confirmation gets closures over these values, so it checks and pays what the render
 * computed. A failed payment feeds back through `failures` and `newFee`, which lead to a new
 * estimate and amount.
 */
import { useEffect, useMemo, useState } from 'react'
import { useSessionOf } from '../../account/session'
import type { WalletAddress } from '../../api/account'
import { dispSym, getChain, isEvmChain } from '../../chains/catalogue'
import { isGenuine } from '../../chains/isGenuine'
import { amountChars, cutAmount, decimalText, parseAmount } from '../../format/amounts'
import { useT } from '../../i18n/i18n'
import { lacksFeeCoin } from '../fees/lacksFeeCoin'
import { useSponsorship } from '../fees/useSponsorship'
import type { TxRecord } from '../records/txRecords'
import { checkPayment } from './checkPayment'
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
import { type Agreed, useConfirmation } from './useConfirmation'
import { useFee } from './useFee'
import { useRecipient } from './useRecipient'

/** State of the send form, with everything that is derived from it. */
export function useSendDraft(onSent: (tx: TxRecord) => void) {
  const t = useT()
  const { wallet, balances } = useSessionOf('wallet', 'balances')
  // Memoized because an effect in useAsset depends on this array. A new one on each render would
  // restart its cache reads.
  const chains = useMemo(() => (wallet ? walletChains(wallet) : []), [wallet])
  const { asset, setAsset, pickAsset, pickChain, picked, startNext } = useAsset(chains)
  const { chain, symbol, tokenAddress } = asset
  const [typed, setTyped] = useState('')
  /** The wallet and coin for which "MAX" was tapped. The amount then follows the fee. */
  const [emptied, setEmptied] = useState('')
  // "MAX" is stored as the coin it was tapped for, so another wallet or coin switches it off
  // without a reset.
  const coin = [wallet?.id, chain, symbol, tokenAddress].join(' ')
  const isWholeBalance = emptied === coin
  const [chosenSource, setChosenSource] = useState<string>()
  const [failures, setFailures] = useState(0)
  /** The current fee, if it is far above the estimate. */
  const [newFee, setNewFee] = useState(0)

  const sources = wallet ? sourceAddresses(wallet, chain) : []
  const source = payingAddress(wallet ?? {}, chain, chosenSource)
  const from = source.address
  const payee = useRecipient(asset, from, chains)
  const { to, setTo, fitting, addressPasses } = payee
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
  // On Bitcoin, sending the whole balance costs more, because it spends every coin.
  const wholeBalance = Math.max(estimate?.wholeBalance ?? estimate?.amount ?? 0, newFee)
  // If one payment costs 2 and emptying the wallet costs 5, a typed amount reckons with 2 and
  // "MAX" with 5. A reported new fee of 6 then raises both to 6.
  const feeAmount = isWholeBalance ? wholeBalance : Math.max(estimate?.amount ?? 0, newFee)
  const fee = estimate && { ...estimate, amount: feeAmount, wholeBalance }
  // For balance lookups only: with a Taproot source, BTC becomes BTC_TR here, while `asset` keeps
  // the chain to pay on.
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
  // For a native coin, amount and fee come from one balance, so it isn't treated as a missing fee
  // coin. Without an estimate, nothing counts as lacking.
  const lacksCoin = !native && !!fee && lacksFeeCoin(balances, chain, fee.amount, from)
  const gas = useSponsorship({
    request: {
      ...sponsorRequest({ ...gasRequest, from, walletId: wallet?.id ?? 0 }),
      biz: 'transfer',
    },
    isPossible: !(chain === 'TRX' && native),
    // True only if the fee coin is short and there is help to take: no free payments but a balance
    // of 3 gives 3 > 0.
    isTaken: ({ freeLeft = 0, balanceUsd = 0 }) => lacksCoin && freeLeft + balanceUsd > 0,
  })
  const limits = sendLimits(balances, paid, fee, from)
  const holding = findHolding(balances, paid)
  // Computed on each render, so the amount follows changes of the fee, the balance and the
  // sponsorship.
  const maxText = isWholeBalance ? maxAmount(limits, gas.isSponsored) : null
  const typedAmount = maxText ?? typed
  const decimals = asset.decimals ?? holding?.tokenDecimals
  const whole = parseAmount(typedAmount)
  // If neither the asset nor the holding tells the decimals, the amount stays as parsed.
  const amount = whole && decimals !== undefined ? cutAmount(whole, decimals) : whole

  // An empty symbol means that no coin is chosen yet, so there is nothing to doubt. The holding's
  // own flag goes before isGenuine.
  const verified =
    !symbol || (holding?.verified ?? isGenuine({ chain, symbol, token: tokenAddress }))
  // A holding of 20 coins worth 50 dollars gives 2.5 each. An empty holding gives 0 instead of a
  // division by zero.
  const unitPrice = holding && holding.amount > 0 ? holding.usd / holding.amount : 0
  const amountUsd = unitPrice * Number(amount ?? 0) || 0

  // A scanned address contains no network, but most belong to only one.
  useEffect(() => {
    // Skipped once a network is picked or an amount is entered. setAsset leaves `picked` false, so
    // another address can still switch the network.
    if (fitting && !picked && !typedAmount) setAsset(fitting)
  }, [fitting?.chain, picked, typedAmount])

  const feeCoin = findHolding(balances, nativeAsset(chain))
  // A fee of 0.01, with 2 coins worth 600 dollars held, comes to 3 dollars. Without such a holding
  // the price is unknown and the result is 0.
  const feeUsd = fee && feeCoin?.amount ? (fee.amount * feeCoin.usd) / feeCoin.amount : 0
  // Without a recipient, some estimates are too high.
  const lacksFee = lacksCoin && !gas.isSponsored && addressPasses

  // payingAddress keeps a chosen address even if it isn't among the sources, so a choice must not
  // outlive its chain or wallet.
  useEffect(() => setChosenSource(undefined), [chain, wallet?.id])
  // The raised fee belongs to one payment. It has to survive a retry with the same input, so
  // `failures` isn't a dependency.
  useEffect(() => setNewFee(0), [chain, tokenAddress, to, typed, isWholeBalance])

  const balanceError = overBalance(amount, limits, t)
  const order = {
    wallet,
    chain,
    // With "MAX", an incoming payment changes the amount, so it needs another check.
    subject: JSON.stringify([
      wallet?.id,
      asset,
      to,
      typed,
      isWholeBalance && limits.available,
      from,
    ]),
    find: (userId?: number) =>
      checkPayment({ userId, walletId: wallet?.id ?? 0, ...asset, to, amount: amount ?? '0' }),
    refusal: () => amountError(amount, limits, { sponsored: gas.isSponsored }, t),
    pay: async (agreed: Agreed, onSigned: () => void) => {
      // Without an estimate the fee is undefined, and sendTransfer then works out a limit itself.
      const tx = await sendTransfer(
        {
          ...agreed,
          asset,
          amount: amount ?? '',
          from,
          fee: fee?.amount,
          source: sources.length > 1 ? { fromAddress: from, subtype: source.subtype } : undefined,
          sponsorship: gas.isSponsored ? gasRequest : undefined,
        },
        () => {
          // Runs before signing. The throw stops this attempt, and with the request withdrawn the
          // user decides again whether to pay the fee.
          gas.setRequested(false)
          throw new Error('本次暂不可代付,可自付手续费继续')
        },
        onSigned,
      )
      if (gas.isSponsored) gas.askStatus() // updates the number of free payments
      return tx
    },
    isBlocked: !!balanceError,
    isLoading: gas.quoting,
    isWholeBalance: isWholeBalance,
  }
  const confirmation = useConfirmation(order, payee, {
    onSent: (tx) => {
      setTyped('')
      setEmptied('')
      setTo('')
      gas.setRequested(null) // each payment has its own choice
      startNext()
      onSent(tx)
    },
    onRefused: (neededFee) => {
      if (neededFee) setNewFee(neededFee)
      // Get a new estimate. With "MAX", the old one would fail again.
      setFailures((count) => count + 1)
    },
  })

  return {
    wallet,
    chains,
    asset,
    pickAsset,
    pickChain,
    ...payee,
    /** The user hasn't chosen a network. */
    guessesNetwork: !picked && isEvmChain(chain),
    typedAmount,
    setTypedAmount: (text: string) => {
      setTyped(amountChars(text))
      // Typing ends "MAX". Otherwise the computed maximum would keep hiding the typed text.
      setEmptied('')
    },
    amount,
    fillMax: () => {
      setTyped('') // or it would reappear after changing the coin
      setEmptied(coin)
    },
    // No fee is passed, because the current estimate was made for `from` and not for this address.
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
    unitPrice,
    amountUsd,
    balanceError: balanceError,
    ready:
      !!amount && amount !== '0' && !balanceError && !lacksFee && wallet?.hasLocalShare !== false,
    ...confirmation,
    gas: {
      ...gas,
      // Stands after the spread, so that it replaces the setter of the sponsorship hook.
      setRequested: (isRequested: boolean) => {
        confirmation.clearError() // it may have been about the fee
        gas.setRequested(isRequested)
      },
    },
  }
}

export type SendDraft = ReturnType<typeof useSendDraft>
