import { useIsFocused } from '@react-navigation/native'
import { useEffect, useRef, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { receivingAddress } from '../../account/checkedAddresses'
import { useSession } from '../../account/session'
import type { SwapToken } from '../../api/wallet'
import { addressOn } from '../../chains/addressOn'
import { useT } from '../../i18n/i18n'
import type { TabParams } from '../../navigation/routes'
import { Alert } from '../../platform/alert'
import { humanError } from '../../ui/humanError'
import { holdingOf } from '../../wallet/balances/holdingOf'
import { useClientConfig } from '../../wallet/config/clientConfig'
import { applyKey, figure, isFull, isPositive, type Key, toPay } from './amountEntry'
import type { QuoteRequest } from './engine'
import { lacksCoin, reserveOf, shortageOf } from './fees'
import { acceptsImpact } from './impact'
import { obstacleOf } from './obstacleOf'
import { orderFor } from './orderFor'
import { sameToken } from './pair'
import { rateText } from './rateText'
import { useDexOffer } from './useDexOffer'
import { useExecution } from './useExecution'
import { usePair } from './usePair'
import { QUOTE_MS, useQuote } from './useQuote'
import { useRate } from './useRate'
import { useSponsorship } from './useSponsorship'

/** Addresses without an owner, for the prices that a guest sees. */
const NOBODY = new Map([
  ['SOL', '11111111111111111111111111111111'],
  ['TRX', 'T9yD14Nj9j7xAB4dbGeiX9h8unkKHxuWwb'],
])
const nobodyOn = (chain: string) => NOBODY.get(chain) ?? `0x${'0'.repeat(36)}dEaD`

export type Half = 'pay' | 'receive'

const NOTHING = { half: 'pay' as Half, pay: '', receive: '' }

const NATIVE = { address: '', isNative: true }

/** Everything the swap screen shows and does. */
export function useSwap(params: TabParams['trade']) {
  const t = useT()
  const offerDex = useDexOffer()
  const session = useSession(
    useShallow(({ user, wallet, balances }) => ({ user, wallet, balances })),
  )
  const { refreshBalances, openOnboarding } = useSession.getState()
  const { wallet, balances } = session
  const isGuest = !wallet
  const config = useClientConfig((state) => state.cfg.swap)
  const [slippageBps, setSlippageBps] = useState(config.defaultSlippageBps)
  const [typed, setTyped] = useState(NOTHING)
  const [reviewing, setReviewing] = useState(false)
  const pair = usePair(params)
  const { pay, receive } = pair

  useEffect(() => void refreshBalances(), [refreshBalances])

  const isCross = pay.chain !== receive.chain
  const payAddress = isGuest ? nobodyOn(pay.chain) : addressOn(wallet, pay.chain)
  const unit: QuoteRequest | null =
    pay.token && receive.token && payAddress && !sameToken(pay, receive)
      ? {
          fromChain: pay.chain,
          toChain: receive.chain,
          fromTok: pay.token,
          toTok: receive.token,
          amountIn: '1',
          fromAddress: payAddress,
          toAddress: isGuest
            ? nobodyOn(receive.chain)
            : receivingAddress(wallet, receive.chain) || payAddress,
          slippageBps: config.defaultSlippageBps,
        }
      : null

  const { rate, learn } = useRate(unit)
  const amount = amountToPay()
  const amountIn = figure(amount)
  const request = unit && isPositive(amount) ? { ...unit, amountIn, slippageBps } : null
  // Behind another tab or screen nobody waits for a price, or for what went wrong with it.
  const isFocused = useIsFocused()
  const { quote, ask } = useQuote(isFocused ? request : null, {
    onRoute(route, asked) {
      if (typed.half === 'pay') learn(asked.amountIn, route.amountOutReadable)
    },
    onNoRoute() {
      setReviewing(false)
      const token = [receive.token, pay.token].find((one) => one && !one.isNative)
      offerDex(receive.chain, token?.address ?? '')
    },
    onError(error) {
      setReviewing(false)
      Alert.alert(t('报价失败'), humanError(error))
    },
  })
  const route = quote.status === 'ready' ? quote.route : null
  /** A route can be built once. */
  const tried = useRef('')

  const payment = {
    chain: pay.chain,
    isCross,
    token: pay.token,
    amount,
    balance: pay.token ? holdingOf(pay.token, pay.chain, balances) : '0',
    coinBalance: holdingOf(NATIVE, pay.chain, balances),
  }
  const sponsorship = useSponsorship({
    ...payment,
    // A transfer to another chain costs more: only whoever could not pay at all gets help.
    isCross: isCross && !lacksCoin(payment, config),
  })
  const shortage = isGuest ? 'none' : shortageOf(payment, config, sponsorship.isSponsored)
  const { reserve, spendable } = reserveOf(payment, config)
  const { execution, execute, dismiss } = useExecution(() => setTyped(NOTHING))

  /** What is typed on the receiving side tells what to pay, once the rate is known. */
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
    payBalance: payment.balance,
    receiveBalance: receive.token ? holdingOf(receive.token, receive.chain, balances) : '0',
    spendable,
    slippageBps,
    setSlippageBps,
    quote,
    route,
    /** What one unit brings, in words. */
    price: rateText(
      { symbol: pay.token?.symbol ?? '', amount: Number(amountIn) },
      { symbol: receive.token?.symbol ?? '', amount: route?.amountOutReadable ?? 0 },
    ),
    ask,
    /** Prices are for everybody, but only a wallet can pay. */
    isGuest,
    signIn: () => openOnboarding('create'),
    shortage,
    sponsorship,
    execution,
    dismiss,
    reviewing,
    closeReview: () => setReviewing(false),

    /** A price that has grown old meanwhile is asked for anew, and so is one that was tried. */
    review() {
      const isOld = quote.status === 'ready' && Date.now() - quote.askedAt > QUOTE_MS
      if (isOld || (route && route.route_id === tried.current)) void ask()
      dismiss()
      setReviewing(true)
    },

    activate(half: Half) {
      if (half === typed.half) return
      const isNew = half === 'receive' && !isPositive(typed.receive)
      setTyped({ ...typed, half, pay: isNew ? '' : amount })
    },

    /** Answers whether the key had room. */
    press(key: Key): boolean {
      const text = typed[typed.half]
      if (/\d/.test(key) && isFull(text)) return false
      setTyped((now) => ({ ...now, [now.half]: applyKey(now[now.half], key) }))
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
      const sponsor = sponsorship.isSponsored ? sponsorship : undefined
      const order = route && request && orderFor(request, route, session, sponsor)
      if (!order) return Alert.alert(t('钱包未就绪,请稍候重试'))
      const obstacle = obstacleOf({ ...payment, route, shortage, reserve }, t)
      if (obstacle) return Alert.alert(obstacle.title, obstacle.text)
      if (!(await acceptsImpact(route, t, slippageBps))) return
      setReviewing(false)
      tried.current = route.route_id
      void execute(order)
    },
  }

  function clearAmounts() {
    setTyped({ ...typed, pay: '', receive: '' })
  }
}

export type Swap = ReturnType<typeof useSwap>
