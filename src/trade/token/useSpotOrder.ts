import { useNavigation } from '@react-navigation/native'
import { useEffect, useMemo, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { useSession } from '../../account/session'
import type { SwapToken } from '../../api/wallet'
import { addressOn } from '../../chains/addressOn'
import {
  amountChars,
  amountLess,
  balanceFigure,
  compareAmounts,
  parseAmount,
} from '../../format/amounts'
import { fmtT, useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { humanError } from '../../ui/humanError'
import { useBusy } from '../../ui/useBusy'
import { answerOf, useLoad } from '../../ui/useLoad'
import { UNSEEN } from '../../wallet/balances/fetchBalances'
import { holdingOf } from '../../wallet/balances/holdingOf'
import { useClientConfig } from '../../wallet/config/clientConfig'
import { isPositive } from '../swap/amountEntry'
import { nativeSymbol, reserveOf } from '../swap/fees'
import { acceptsImpact } from '../swap/impact'
import { orderFor } from '../swap/orderFor'
import { fetchSwapTokens, payable } from '../swap/tokens'
import { QUOTE_MS, useQuote } from '../swap/useQuote'
import { useSendSwap } from '../swap/useSendSwap'
import { useSponsorship } from '../swap/useSponsorship'
import { baseToken, type Side, shareOf, stableToken } from './spotOrder'
import type { TradeTarget } from './tokenTarget'

const SLIPPAGE_BPS = 100

const NONE: readonly SwapToken[] = []
const COIN = { address: '', isNative: true }
/** The sheet says in its own place what a quote has come to. */
const SILENT = { onRoute() {}, onNoRoute() {}, onError() {} }

/** An order to buy or sell a token for dollars, from the first digit to the sent transaction. */
export function useSpotOrder(
  target: TradeTarget,
  { initialSide, isShown, onDone }: { initialSide: Side; isShown: boolean; onDone: () => void },
) {
  const t = useT()
  const { chain } = target
  const session = useSession(
    useShallow(({ user, wallet, balances }) => ({ user, wallet, balances })),
  )
  const { refreshBalances } = useSession.getState()
  const { wallet, balances } = session
  const config = useClientConfig((state) => state.cfg.swap)
  const send = useSendSwap()
  const { navigate } = useNavigation()
  const { busy, run } = useBusy()
  const [side, setSide] = useState(initialSide)
  const [typed, setTyped] = useState('')
  const [progress, setProgress] = useState('')

  const exchange = useLoad(chain, () => fetchSwapTokens(chain))
  const listed = answerOf(exchange.load) ?? NONE
  const base = useMemo(() => baseToken(target, listed), [target, listed])
  const stable = useMemo(
    () => stableToken(base, listed, (token) => holdingOf(token, chain, balances)),
    [base, listed, chain, balances],
  )
  const paid = payable(side === 'buy' ? stable : base, chain, balances)
  const received = side === 'buy' ? base : stable

  const from = addressOn(wallet, chain)
  const amount = parseAmount(typed) ?? '0'
  const available = paid ? holdingOf(paid, chain, balances) : '0'
  const tooMuch = compareAmounts(amount, available) > 0
  const request =
    isShown && paid && received && from && isPositive(amount)
      ? {
          fromChain: chain,
          toChain: chain,
          fromTok: paid,
          toTok: received,
          amountIn: amount,
          fromAddress: from,
          slippageBps: SLIPPAGE_BPS,
        }
      : null
  const { quote, ask } = useQuote(request, SILENT)
  const route = quote.status === 'ready' ? quote.route : null

  const { gasMin } = reserveOf(
    { chain, isCross: false, token: paid, balance: '0', coinBalance: '0' },
    config,
  )
  const coin = nativeSymbol(chain)
  const paysCoin = !!paid?.isNative
  const coinLeft = amountLess(holdingOf(COIN, chain, balances), paysCoin ? amount : '0')
  const lacksCoin = isPositive(amount) && !tooMuch && compareAmounts(coinLeft, gasMin) < 0
  const sponsorship = useSponsorship({
    chain,
    isCross: false,
    token: paid ?? null,
    amount: lacksCoin && !paysCoin ? amount : '0', // who sells the coin has it
  })
  const lacksGas = lacksCoin && !sponsorship.isSponsored
  const sponsor = lacksCoin && sponsorship.isSponsored ? sponsorship : undefined

  useEffect(() => void refreshBalances(), [refreshBalances])

  // What the sheet shows is what a tap on its button gets.
  useEffect(() => {
    if (!route || busy) return
    const timer = setTimeout(ask, QUOTE_MS)
    return () => clearTimeout(timer)
  }, [route, busy, ask])

  async function submit() {
    const order = route && request && orderFor(request, route, session, sponsor)
    if (!order || !(await acceptsImpact(route, t))) return
    try {
      await send(order, { onStatus: setProgress, onSent: onDone })
      setTyped('')
    } catch (err) {
      Alert.alert(t(side === 'buy' ? '买入失败' : '卖出失败'), humanError(err))
      void ask() // a route can be built once
    } finally {
      setProgress('')
    }
  }

  const isAsking = !paysCoin && sponsorship.offered && !sponsorship.hint
  const max = amountLess(available, gasMin)
  const needsCoin = lacksGas && !isAsking && (!paysCoin || max === '0')

  /** Why nothing can be sent yet, where the button does not say so. */
  function notice(): string {
    if (!lacksGas || isAsking) return quote.status === 'failed' && !tooMuch ? t('暂无可用路由') : ''
    if (needsCoin) return ''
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
    /** Spending less would not help. */
    needsCoin,
    hasGasBalance: sponsorship.offered,
    /** Who pays the network fee in place of the user, as a Chinese source text. */
    sponsorHint: sponsor?.hint,
    /** In dollars: what the wallet pays for the network, or else the gas balance. */
    feeUsd: sponsor ? sponsor.chargeUsd : route?.gasUsd,
    ownsNothing: balances !== UNSEEN && balances.every((row) => row.amount === 0),
    receive() {
      onDone()
      navigate('Receive', { chain, symbol: stable?.symbol })
    },
    goToSwap() {
      onDone()
      const params = { seg: 'swap', swapToChain: chain, swapToSym: base.symbol } as const
      navigate('Tabs', { screen: 'trade', params: { ...params, _ts: Date.now() } }, { pop: true })
    },
    busy,
    progress,
    submit: () => run(submit),
  }
}
