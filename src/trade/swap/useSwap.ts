import { useIsFocused } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { useSession } from '../../account/session'
import type { SwapToken } from '../../api/wallet'
import { useT } from '../../i18n/i18n'
import type { TabParams } from '../../navigation/routes'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { holdingOf } from '../../wallet/balances/holdingOf'
import { useClientConfig } from '../../wallet/config/clientConfig'
import { applyKey, figure, isFull, isPositive, type Key, toPay } from './amountEntry'
import { confirmImpact } from './priceImpact'
import { rateText } from './rateText'
import { swapError } from './swapError'
import { unitOf, useDeal } from './useDeal'
import { useDexOffer } from './useDexOffer'
import { useExecution } from './useExecution'
import { usePair } from './usePair'
import { QUOTE_LIFETIME_MS, type Quote, useRate } from './useQuote'
import { useReviewedOrder } from './useReviewedOrder'

export type Half = 'pay' | 'receive'

const NOTHING = { half: 'pay' as Half, pay: '', receive: '' }

/** State and actions of the swap screen. */
export function useSwap(params: TabParams['trade']) {
  const t = useT()
  const offerDex = useDexOffer()
  const wallet = useSession((session) => session.wallet)
  const balances = useSession((session) => session.balances)
  const { refreshBalances, openOnboarding } = useSession.getState()
  const isGuest = !wallet
  const config = useClientConfig((state) => state.cfg.swap)
  const [slippageBps, setSlippageBps] = useState(config.defaultSlippageBps)
  const [typed, setTyped] = useState(NOTHING)
  const [reviewing, setReviewing] = useState(false)
  const pair = usePair(params)
  const { pay, receive } = pair

  useEffect(() => void refreshBalances(), [refreshBalances])
  // The typed amount counted another coin.
  const requestedAt = (params?.swapToChain || params?.swapFrom) && params._ts
  useEffect(() => setTyped(NOTHING), [requestedAt])

  const unit = unitOf(pay, receive, wallet, config.defaultSlippageBps)
  const { rate, updateRate } = useRate(unit)
  const amount = amountToPay()
  const amountIn = figure(amount)
  const request = unit && isPositive(amount) ? { ...unit, amountIn, slippageBps } : null
  // Loads no quotes and shows no errors while another screen is in front.
  const isFocused = useIsFocused()
  /** The last pair without a route. Automatic quotes report it only once. */
  const unroutable = useRef('')
  const pairName = JSON.stringify([
    pay.chain,
    pay.token?.address,
    receive.chain,
    receive.token?.address,
  ])
  const deal = useDeal(
    { request: isFocused ? request : null, pay, toChain: receive.chain, amount },
    {
      onRoute(route, request) {
        if (typed.half === 'pay') updateRate(request.amountIn, route.amountOutReadable)
      },
      onNoRoute() {
        setReviewing(false)
        if (unroutable.current === pairName) return
        unroutable.current = pairName
        const token = [receive.token, pay.token].find(
          (candidate) => candidate && !candidate.isNative,
        )
        void offerDex(receive.chain, token?.address ?? '')
      },
      onError(error) {
        setReviewing(false)
        void showMessage(t('报价失败'), humanError(error))
      },
    },
  )
  const { quote, route, isCross } = deal
  /** A route can be built once. */
  const usedQuote = useRef<Quote>(undefined)
  const reviewed = useReviewedOrder(reviewing, deal, (error) => {
    usedQuote.current = quote
    setReviewing(false)
    void showMessage(t('暂时无法在 App 内兑换'), humanError(error))
  })
  const { execution, execute, unhide, ...progress } = useExecution()

  /** Computes the amount to pay from an amount that was typed on the receiving side. */
  function amountToPay(): string {
    if (typed.half === 'pay') return typed.pay
    if (!isPositive(typed.receive)) return ''
    return rate ? toPay(typed.receive, rate) : typed.pay
  }

  return {
    ...pair,
    isCross,
    typed,
    amount,
    payBalance: deal.balance,
    receiveBalance: receive.token ? holdingOf(receive.token, receive.chain, balances) : '0',
    spendable: deal.spendable,
    slippageBps,
    setSlippageBps,
    quote,
    route,
    /** The price of one unit, as text. */
    price: rateText(
      { symbol: pay.token?.symbol ?? '', amount: Number(amountIn) },
      { symbol: receive.token?.symbol ?? '', amount: route?.amountOutReadable ?? 0 },
    ),
    /** Loads a new quote, and reports a missing route again. */
    ask() {
      unroutable.current = ''
      void deal.reloadQuote()
    },
    /** Guests see prices, but need a wallet to pay. */
    isGuest,
    signIn: () => openOnboarding('create'),
    shortage: deal.shortage,
    sponsorship: deal.sponsorship,
    execution,
    hideProgress: progress.hide,
    dismiss: progress.dismiss,
    reviewing,
    /** The route on the review, once it is known to be safe. */
    reviewedRoute: reviewed?.route,
    closeReview: () => setReviewing(false),

    /** Opens the review, or the progress of a running swap. An old or used quote is replaced first. */
    review() {
      if (execution.status === 'running') return unhide()
      const isOld = quote.status === 'ready' && Date.now() - quote.askedAt > QUOTE_LIFETIME_MS
      if (isOld || quote === usedQuote.current) void deal.reloadQuote()
      progress.dismiss()
      // After a failure in the background, the form may be empty.
      setReviewing(request !== null)
    },

    activate(half: Half) {
      if (half === typed.half) return
      const isNew = half === 'receive' && !isPositive(typed.receive)
      setTyped({ ...typed, half, pay: isNew ? '' : amount })
    },

    /** Returns false if the amount has the maximum number of decimals. */
    press(key: Key): boolean {
      const text = typed[typed.half]
      if (/\d/.test(key) && isFull(text)) return false
      setTyped((current) => ({ ...current, [current.half]: applyKey(current[current.half], key) }))
      return true
    },

    fill(amountText: string) {
      setTyped({ half: 'pay', pay: amountText, receive: '' })
    },

    flip() {
      setTyped(NOTHING)
      pair.flip()
    },
    chooseChain(half: Half, chain: string) {
      clearAmounts()
      pair.chooseChain(half, chain)
    },
    chooseToken(half: Half, token: SwapToken) {
      clearAmounts()
      pair.chooseToken(half, token)
    },

    async confirm() {
      // Who pays the network fee can change while the review is open.
      const order = reviewed && deal.order(reviewed.route)
      if (!order) return void showMessage(t('钱包未就绪,请稍候重试'))
      const { route, checked } = reviewed
      const obstacle = swapError({ ...deal, route }, t)
      if (obstacle) return void showMessage(obstacle.title, obstacle.text)
      if (!(await confirmImpact(route, t, slippageBps))) return
      setReviewing(false)
      usedQuote.current = quote
      // The user may leave the progress page and type another amount.
      void execute({ ...order, checked }, () => setTyped((now) => (now === typed ? NOTHING : now)))
    },
  }

  function clearAmounts() {
    setTyped({ ...typed, pay: '', receive: '' })
  }
}

export type Swap = ReturnType<typeof useSwap>
