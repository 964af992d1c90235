/*
 * Turns the typed amount and the chosen side into a quote request, and the resulting route into a
 * sent swap. The page's token and a stablecoin trade places as paid and received token when the
 * side changes. Everything the sheet displays is derived again on each render from the typed text,
 * the balances and the deal, so only side, text and progress are kept as state here. An order can
 * be sent only once a route has arrived.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useMemo, useState } from 'react'
import { useSession } from '../../account/session'
import type { SwapToken } from '../../api/wallet'
import { amountChars, formatBalance, parseAmount } from '../../format/amounts'
import { fmtT, useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { useBusy } from '../../ui/useBusy'
import { answerOf, useLoad } from '../../ui/useLoad'
import { NOT_LOADED } from '../../wallet/balances/fetchBalances'
import { holdingOf } from '../../wallet/balances/holdingOf'
import { isPositive } from '../swap/amountEntry'
import { nativeSymbol, sponsorshipText } from '../swap/fees'
import { confirmImpact } from '../swap/priceImpact'
import { fetchSwapTokens, payable } from '../swap/tokens'
import { unitOf, useDeal } from '../swap/useDeal'
import { QUOTE_LIFETIME_MS } from '../swap/useQuote'
import { useSendSwap } from '../swap/useSendSwap'
import { baseToken, type Side, shareOf, stableToken } from './spotOrder'
import type { TradeTarget } from './tokenTarget'

/**
 * 100 basis points are 1%.
 */
const SLIPPAGE_BPS = 100

/**
 * One shared array, so that the memos below keep their results while the list is not loaded.
 */
const NONE: readonly SwapToken[] = []
/** The sheet shows the result of a quote itself. */
const SILENT = { onRoute() {}, onNoRoute() {}, onError() {} }

/** State and actions of the sheet that buys or sells a token for stablecoins. */
export function useSpotOrder(
  target: TradeTarget,
  { initialSide, isShown, onDone }: { initialSide: Side; isShown: boolean; onDone: () => void },
) {
  const t = useT()
  const { chain } = target
  const wallet = useSession((session) => session.wallet)
  const balances = useSession((session) => session.balances)
  const { refreshBalances } = useSession.getState()
  const send = useSendSwap()
  const { navigate } = useNavigation()
  const { busy, run } = useBusy()
  const [side, setSide] = useState(initialSide)
  const [typed, setTyped] = useState('')
  const [progress, setProgress] = useState('')

  const exchange = useLoad(chain, () => fetchSwapTokens(chain))
  const listed = answerOf(exchange.load) ?? NONE
  const base = useMemo(() => baseToken(target, listed), [target, listed])
  // Depends on the balances, so a refresh can change the coin: with 5 USDC and 20 USDT, USDT is
  // chosen.
  const stable = useMemo(
    () => stableToken(base, listed, (token) => holdingOf(token, chain, balances)),
    [base, listed, chain, balances],
  )
  const paid = payable(side === 'buy' ? stable : base, chain, balances)
  const received = side === 'buy' ? base : stable

  // Text that can't be parsed counts as 0, which makes no request below.
  const amount = parseAmount(typed) ?? '0'
  const pay = { chain, token: paid }
  const unit = unitOf(pay, { chain, token: received ?? null }, wallet, SLIPPAGE_BPS)
  // Without a request there is nothing to quote: a hidden sheet, an incomplete pair or a zero
  // amount ends here.
  const request = isShown && unit && isPositive(amount) ? { ...unit, amountIn: amount } : null
  const deal = useDeal({ request, pay, toChain: chain, amount, keepsFee: true }, SILENT)
  const { quote, reloadQuote, route, balance: available, gasMin, shortage, sponsorship } = deal
  const coin = nativeSymbol(chain)
  const paysCoin = !!paid?.isNative
  const tooMuch = shortage === 'token'
  const lacksGas = shortage === 'fee'

  useEffect(() => void refreshBalances(), [refreshBalances])

  // Keeps the displayed price valid, since there is no review before the signature.
  useEffect(() => {
    // Each new route starts the time again. No timer runs while an order is being sent, so it
    // can't replace the route in the middle of that.
    if (!route || busy) return
    const timer = setTimeout(reloadQuote, QUOTE_LIFETIME_MS)
    return () => clearTimeout(timer)
  }, [route, busy, reloadQuote])

  async function submit() {
    const order = route && deal.order(route)
    // Without an order, or if the user declines the price impact, this ends silently and the typed
    // amount stays.
    if (!order || !(await confirmImpact(route, t))) return
    try {
      // `send` resolves to a function that opens the progress, so the sheet can be closed first.
      // The amount is cleared only after success; a failed order can be tried again with the same
      // one.
      const openProgress = await send(order, setProgress)
      onDone()
      openProgress()
      setTyped('')
    } catch (err) {
      void showMessage(t(side === 'buy' ? '买入失败' : '卖出失败'), humanError(err))
      void reloadQuote() // a route can be built once
    } finally {
      setProgress('')
    }
  }

  const max = deal.spendable
  // Lowering the amount helps only if the fee and the payment come from the same coin and some of
  // it can be spent. Paying with USDC, or with a spendable maximum of 0, therefore needs more
  // coins. While the sponsorship is being quoted, this stays false.
  const needsCoin = lacksGas && !sponsorship.quoting && (!paysCoin || max === '0')

  /** Returns why the order can't be sent, unless the button says so. */
  function notice(): string {
    // A failed quote is not mentioned if the amount exceeds the balance, since that is reported
    // through `tooMuch`.
    if (!lacksGas || sponsorship.quoting) {
      return quote.status === 'failed' && !tooMuch ? t('暂无可用路由') : ''
    }
    if (needsCoin) return ''
    return fmtT(t('需为网络手续费预留约 {fee} · 请把金额降到 {max} 以内'), {
      fee: `${gasMin} ${coin}`,
      max: `${formatBalance(max)} ${coin}`,
    })
  }

  return {
    side,
    // The typed amount is in units of the paid token, which changes with the side, so it can't be
    // kept.
    switchTo(next: Side) {
      setSide(next)
      setTyped('')
    },
    typed,
    type: (text: string) => setTyped(amountChars(text)),
    // The fee reserve is passed only if the coin itself is paid, because only then do both come
    // from one balance. For USDC the reserve is 0, and 25% of 10 fills in 2.5.
    fill: (percent: number) => setTyped(shareOf(available, percent, paysCoin ? gasMin : '0')),
    paidSymbol: (side === 'buy' ? stable : base)?.symbol ?? 'USDC',
    receivedSymbol: received?.symbol ?? 'USDC',
    available,
    tooMuch,
    isAsking: !!request && quote.status === 'asking',
    route,
    tokens: exchange.load.status,
    loadTokens: exchange.retry,
    isTradable: !!stable && !!paid,
    isReady: !!route && !tooMuch && !lacksGas,
    notice: notice(),
    /** The wallet needs more coins for the fee, whatever the amount. */
    needsCoin,
    sponsorship,
    /** Says who sponsors the network fee, as a Chinese source text. */
    sponsorHint: sponsorship.isSponsored ? sponsorshipText(sponsorship.quote) : '',
    ownsNothing: balances !== NOT_LOADED && balances.every((row) => row.amount === 0),
    receive() {
      onDone()
      navigate('Receive', { chain, symbol: stable?.symbol })
    },
    goToSwap() {
      onDone()
      // The timestamp makes the params differ from those of an earlier visit, even for the same
      // token.
      const params = { seg: 'swap', swapToChain: chain, swapToSym: base.symbol } as const
      navigate('Tabs', { screen: 'trade', params: { ...params, _ts: Date.now() } }, { pop: true })
    },
    busy,
    progress,
    submit: () => run(submit),
  }
}
