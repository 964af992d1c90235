/*
 * Holds the choices of the top-up form and derives the rest on each render: chain, token,
 * addresses, spendable amount and fee. Picks are stored as plain strings and looked up again each
 * time, so a pick that is no longer offered gives way to a default. `recharge` checks the amount
 * and the key share, hands the transfer to `topUp`, then shows the result and refreshes the
 * balances and the caller's data.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { useSessionOf } from '../../account/session'
import type { GasStatus } from '../../api/wallet'
import { addressOn } from '../../chains/addressOn'
import { dispSym, getChain, isEvmChain } from '../../chains/catalogue'
import { compareAmounts, cutAmount, decimalText, parseAmount } from '../../format/amounts'
import { formatDollars } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { toast } from '../../ui/toast'
import { useBusy } from '../../ui/useBusy'
import { holdingOf } from '../balances/holdingOf'
import { useClientConfig } from '../config/clientConfig'
import { isNativeCoin, sendLimits } from '../send/rules/amount'
import { useFee } from '../send/useFee'
import { depositAddress, rechargeChains } from './rechargeChains'
import { topUp } from './topUp'

/** State of the top-up form, and the function that pays. */
export function useRecharge(status: GasStatus, onDone: () => Promise<void>) {
  const t = useT()
  const { isFocused } = useNavigation()
  const { user, wallet, balances, ensureShareChecked, refreshBalances } = useSessionOf(
    'user',
    'wallet',
    'balances',
    'ensureShareChecked',
    'refreshBalances',
  )
  const gasPack = useClientConfig(({ cfg }) => cfg.gasPack)
  const [pickedChain, setPickedChain] = useState('')
  const [pickedSymbol, setPickedSymbol] = useState('')
  const [typedAmount, setTypedAmount] = useState('')
  const [progress, setProgress] = useState('')
  const { busy, run } = useBusy()

  const chains = rechargeChains(status, wallet, gasPack.rechargeChains)
  const tokensOn = (chain: string) => status.rechargeTokens?.[chain] ?? []
  const heldOn = (chain: string) =>
    tokensOn(chain).find((token) => holdingOf({ address: '', ...token }, chain, balances) !== '0')
  // By default, the first chain and token that the wallet holds.
  const chain =
    (
      chains.find(({ key }) => key === pickedChain) ??
      chains.find(({ key }) => heldOn(key)) ??
      chains[0]
    )?.key ?? ''
  const tokens = tokensOn(chain)
  // A picked symbol survives a change of chain if the new chain lists it too. Otherwise a token
  // the wallet holds there comes first, then the first one listed.
  const token = tokens.find(({ symbol }) => symbol === pickedSymbol) ?? heldOn(chain) ?? tokens[0]
  const asset = { chain, symbol: token?.symbol ?? '', tokenAddress: token?.address ?? '' }
  const from = addressOn(wallet, chain)
  const to = depositAddress(status, chain)
  const { available } = sendLimits(balances, asset, null, from)
  const typed = parseAmount(typedAmount)
  const amount = typed && token ? cutAmount(typed, token.decimals) : typed

  const fee = useFee({
    ...asset,
    // On other chains, the service uses the usual fee.
    chain: isEvmChain(chain) && to ? chain : '',
    isNative: isNativeCoin(asset),
    from,
    to,
    contract: asset.tokenAddress,
  })
  // Both symbols go through `dispSym`, so two names of one coin, such as MATIC and POL, still
  // match. Only then is the fee passed on as an estimate in the native coin.
  const paysInNativeCoin = fee && dispSym(fee.symbol) === dispSym(getChain(chain)?.native)

  // The text "0" is truthy, so it needs its own test. The balance isn't checked here but in
  // `recharge`.
  const ready = Boolean(user && wallet && token && from && to && amount && amount !== '0')

  /** Shows a toast if the user has left the screen, because a confirmation can take long. */
  function showResult(title: string, message: string) {
    // Asked when the result arrives, not when the payment starts.
    if (isFocused()) void showMessage(title, message)
    else toast(title, 3000)
  }

  async function recharge() {
    if (!user || !wallet || !token || !amount) return
    // Amounts are decimal text. Compared as plain strings, "9" would be larger than "10".
    if (available !== '0' && compareAmounts(amount, available) > 0) {
      return void showMessage(t('余额不足'))
    }
    // Only an explicit `false` stops the payment.
    if ((await ensureShareChecked(wallet.id)) === false) {
      return void showMessage(t('本设备未持有该钱包的密钥分片,无法转账,请先恢复钱包。'))
    }
    setProgress('签名并广播中…')
    // After the broadcast this can take more than 30 seconds: six tries, each followed by a pause
    // of five seconds. If it throws, the lines below are skipped and the typed amount stays in the
    // form.
    const credit = await topUp(
      {
        userId: user.id,
        wallet,
        asset: { ...asset, decimals: token.decimals },
        to,
        amount,
        from,
        sponsorship: {
          biz: 'recharge',
          chain,
          estGasNative: paysInNativeCoin ? (decimalText(fee.amount) ?? undefined) : undefined,
          toAddress: to,
          tokenAddress: asset.tokenAddress || undefined,
        },
      },
      () => setProgress('等待链上确认并入账…'),
    )
    // Cleared whether or not the credit has arrived, because the money has been sent and the form
    // shouldn't invite the same payment again.
    setTypedAmount('')
    if (credit) {
      const credited = `${t('已入账')} ${formatDollars(credit.creditedUsd)}`
      const balance = `${t('费包余额')} ${formatDollars(credit.balanceUsd)}`
      showResult(t('充值成功'), `${credited} · ${balance}`)
    } else {
      showResult(t('充值已提交'), t('交易已广播,到账确认后费包余额会自动更新(可下拉刷新)。'))
    }
    // Not awaited, unlike `onDone`, so slow balances don't hold up the end of the run.
    void refreshBalances()
    await onDone()
  }

  return {
    chains,
    chain,
    setPickedChain,
    tokens,
    token,
    setPickedSymbol,
    to,
    available,
    typedAmount,
    setTypedAmount,
    presets: gasPack.amountPresets,
    ready,
    busy,
    progress,
    // `finally` also clears the progress text after an error, which `recharge` itself doesn't do.
    recharge: () => run(recharge, '充值失败').finally(() => setProgress('')),
  }
}
