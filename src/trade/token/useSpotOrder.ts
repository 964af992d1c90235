import { useEffect, useMemo, useState } from 'react'
import { useSession } from '../../account/session'
import { Usage } from '../../api/account'
import { SwapAgg, type SwapRoute, type SwapToken, Tx } from '../../api/wallet'
import { addressOn } from '../../chains/addressOn'
import { dispSym, getChain } from '../../chains/catalogue'
import {
  amountChars,
  amountLess,
  balanceFigure,
  compareAmounts,
  decimalText,
  parseAmount,
} from '../../format/amounts'
import { fmtT, useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { humanError } from '../../ui/humanError'
import { answerOf, useLoad } from '../../ui/useLoad'
import { cc } from '../../wallet/config/clientConfig'
import { executeSwap, GAS_MIN, quoteSwap } from '../swap/engine'
import { baseToken, holdingOf, type Side, shareOf, stableToken } from './spotOrder'
import type { TradeTarget } from './tokenTarget'

const TYPING_PAUSE_MS = 600
const SLIPPAGE_BPS = 100
const BALANCES_AFTER_MS = 5000

type Quote = { status: 'none' | 'asking' | 'refused' } | { status: 'ready'; route: SwapRoute }

const NONE: readonly SwapToken[] = []

/** An order to buy or sell a token for dollars, from the first digit to the sent transaction. */
export function useSpotOrder(target: TradeTarget, initialSide: Side, onDone: () => void) {
  const t = useT()
  const { chain } = target
  const { user, wallet, balances, refreshBalances } = useSession()
  const [side, setSide] = useState(initialSide)
  const [typed, setTyped] = useState('')
  const [quote, setQuote] = useState<Quote>({ status: 'none' })
  const [attempt, setAttempt] = useState(1)
  const [busy, setBusy] = useState(false)
  const [progress, setProgress] = useState('')

  const exchange = useLoad(chain, () => SwapAgg.tokens(chain))
  const listed = answerOf(exchange.load)?.tokens ?? NONE
  const base = useMemo(() => baseToken(target, listed), [target, listed])
  const stable = useMemo(() => stableToken(base, listed), [base, listed])
  const paid = side === 'buy' ? stable : base
  const received = side === 'buy' ? base : stable

  const from = addressOn(wallet, chain)
  const amount = parseAmount(typed) ?? '0'
  const isPositive = compareAmounts(amount, '0') > 0
  const available = paid ? holdingOf(paid, chain, balances) : '0'
  const tooMuch = compareAmounts(amount, available) > 0

  const gasMin = decimalText(cc().swap.gasMin[chain] ?? GAS_MIN[chain]) ?? '0'
  const coin = dispSym(getChain(chain)?.native)
  const paysCoin = !!paid?.isNative
  const coinLeft = amountLess(
    holdingOf({ address: '', isNative: true }, chain, balances),
    paysCoin ? amount : '0',
  )
  const lacksGas = isPositive && !tooMuch && compareAmounts(coinLeft, gasMin) < 0

  useEffect(() => void refreshBalances(), [refreshBalances])

  useEffect(() => {
    setQuote({ status: 'none' })
    if (!attempt || !isPositive || !paid || !received || !from) return
    let wanted = true
    const timer = setTimeout(async () => {
      setQuote({ status: 'asking' })
      const { route } = await quoteSwap({
        fromChain: chain,
        toChain: chain,
        fromTok: paid,
        toTok: received,
        amountIn: amount,
        fromAddress: from,
        slippageBps: SLIPPAGE_BPS,
      }).catch(() => ({ route: null }))
      if (wanted) setQuote(route ? { status: 'ready', route } : { status: 'refused' })
    }, TYPING_PAUSE_MS)
    return () => {
      wanted = false
      clearTimeout(timer)
    }
  }, [attempt, isPositive, paid, received, from, chain, amount])

  async function submit() {
    if (busy || quote.status !== 'ready' || !paid || !received || !user || !wallet) return
    const { route } = quote
    setBusy(true)
    try {
      const { txHash } = await executeSwap(
        {
          fromChain: chain,
          toChain: chain,
          fromTok: paid,
          amountIn: amount,
          route,
          wallet,
          user,
          fromAddress: from,
          solAddr: wallet.addresses?.SOL ?? '',
        },
        { t, onStatus: setProgress },
      )
      // The trade is on its way; without these two only its history is poorer.
      Tx.record({
        chain,
        txHash,
        category: 'swap',
        fromAddress: from,
        toAddress: from,
        tokenSymbol: paid.symbol,
        amountRaw: amount,
      }).catch(() => {})
      void Usage.swap({
        provider: route.provider,
        fromChain: chain,
        toChain: chain,
        fromToken: paid.symbol,
        toToken: received.symbol,
        amountInUsd: Number(route.amountInUsd) || 0,
        amountOutUsd: Number(route.amountOutUsd) || 0,
        isCross: false,
      })
      setTyped('')
      setTimeout(() => void refreshBalances(), BALANCES_AFTER_MS)
      Alert.alert(t(side === 'buy' ? '买入已发起' : '卖出已发起'), `${t('交易哈希:')}\n${txHash}`)
      onDone()
    } catch (err) {
      Alert.alert(t(side === 'buy' ? '买入失败' : '卖出失败'), humanError(err))
      setAttempt((count) => count + 1) // a route can be built once
    } finally {
      setProgress('')
      setBusy(false)
    }
  }

  /** Why nothing can be sent yet, where the button does not say so. */
  function notice(): string {
    if (!lacksGas) return quote.status === 'refused' && !tooMuch ? t('暂无可用路由') : ''
    const max = amountLess(available, gasMin)
    if (!paysCoin || max === '0')
      return fmtT(t('需要少量 {sym} 支付网络手续费(gas)'), { sym: coin })
    return fmtT(t('需为网络手续费预留约 {fee} · 请把金额降到 {max} 以内'), {
      fee: `${gasMin} ${coin}`,
      max: `${balanceFigure(max)} ${coin}`,
    })
  }

  return {
    side,
    switchTo(next: Side) {
      setSide(next)
      setTyped('')
    },
    typed,
    type: (text: string) => setTyped(amountChars(text)),
    fill: (percent: number) => setTyped(shareOf(available, percent, paysCoin ? gasMin : '0')),
    paidSymbol: paid?.symbol ?? 'USDC',
    receivedSymbol: received?.symbol ?? 'USDC',
    available,
    tooMuch,
    quote,
    tokens: exchange.load.status,
    loadTokens: exchange.retry,
    isTradable: !!stable,
    isReady: quote.status === 'ready' && isPositive && !tooMuch && !lacksGas,
    notice: notice(),
    busy,
    progress,
    submit,
  }
}
