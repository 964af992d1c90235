import { useEffect, useMemo, useState } from 'react'
import { useSession } from '../../account/session'
import type { SwapToken } from '../../api/wallet'
import { getChain } from '../../chains/catalogue'
import { swapChains } from '../../chains/swapChains'
import type { TabParams } from '../../navigation/routes'
import { repeatWhileVisible } from '../../platform/repeatWhileVisible'
import { answerOf, useLoad } from '../../ui/useLoad'
import { bestHolding, defaultPay, defaultReceive, otherReceive, type Side, sameToken } from './pair'
import { fetchSwapTokens, type PayableToken, payable } from './tokens'

/** Retries until the token list has loaded. Nothing can be swapped without it. */
const RETRY_MS = 5000

const START = { chain: 'BSC', token: null }

/** Loads the tokens that can be swapped on a chain. */
function useSwapTokens(chain: string) {
  const { load, retry } = useLoad(chain, () => fetchSwapTokens(chain), 'swap tokens')
  const isMissing = load.status === 'failed'
  useEffect(() => (isMissing ? repeatWhileVisible(retry, RETRY_MS) : undefined), [isMissing, retry])
  return answerOf(load)
}

/** The two sides of the swap. They start with tokens that fit the wallet, until the user chooses others. */
export function usePair(params: TabParams['trade']) {
  const { swapToChain, swapToSym = 'USDC', swapFrom, _ts } = params ?? {}
  const balances = useSession((session) => session.balances)
  const [pay, setPay] = useState<Side<PayableToken>>(START)
  const [receive, setReceive] = useState<Side>(START)
  const [payChosenBy, setPayChosenBy] = useState<'nobody' | 'holdings' | 'user'>('nobody')

  // A new `_ts` applies the same parameters again.
  useEffect(() => {
    if (!swapToChain) return
    setReceive({ chain: swapToChain, token: null, requested: { symbol: swapToSym } })
    setPayChosenBy('nobody')
  }, [swapToChain, swapToSym, _ts])

  const payWith = (holding: NonNullable<typeof swapFrom>) => {
    const { chain } = holding
    setPayChosenBy('holdings')
    setPay({ chain, token: null, requested: holding })
    if (!swapToChain) {
      setReceive((side) => (side.chain === chain ? side : { chain, token: null }))
    }
  }

  useEffect(() => {
    if (swapFrom) payWith(swapFrom)
  }, [swapFrom, _ts])

  useEffect(() => {
    if (payChosenBy !== 'nobody') return
    // To buy the chain's own coin for fees, the wallet has to pay on another chain.
    const isStranded =
      getChain(swapToChain)?.native === swapToSym &&
      !balances.some((row) => row.chain === swapToChain && row.symbol === swapToSym && row.amount)
    const others = balances.filter(
      ({ chain, symbol }) => chain !== swapToChain || (symbol !== swapToSym && !isStranded),
    )
    const best = bestHolding(others, swapChains())
    if (best) payWith(best)
  }, [balances, payChosenBy, swapToChain, swapToSym])

  const lists = { pay: useSwapTokens(pay.chain), receive: useSwapTokens(receive.chain) }
  const { receive: receiveList } = lists
  const payList = useMemo(
    () => lists.pay?.flatMap((token) => payable(token, pay.chain, balances) ?? []),
    [lists.pay, pay.chain, balances],
  )

  // A cached list arrives in the same render as the wallet's choice, which must not be replaced.
  useEffect(() => {
    if (pay.token || !payList?.length) return
    const next = { chain: pay.chain, token: defaultPay(payList, pay, balances) }
    setPay((current) => (current === pay ? next : current))
  }, [pay, payList, balances])

  useEffect(() => {
    if (!receiveList?.length) return
    const { chain, token } = receive
    const isClash = payChosenBy !== 'user' && sameToken(pay, receive)
    const next = !token
      ? defaultReceive(receiveList, receive, pay)
      : isClash && otherReceive(receiveList, chain, pay)
    if (next) setReceive((current) => (current === receive ? { chain, token: next } : current))
  }, [receive, receiveList, pay, payChosenBy])

  /** False if the decimals of the received token are unknown, so that it can't be paid with. */
  const canFlip = !receive.token || !!payable(receive.token, receive.chain, balances)
  const flip = () => {
    take('pay', receive)
    setReceive(pay)
  }
  const choose = (half: 'pay' | 'receive', side: Side) =>
    canFlip && sameToken(side, half === 'pay' ? receive : pay) ? flip() : take(half, side)
  const take = (half: 'pay' | 'receive', side: Side) => {
    if (half === 'receive') return setReceive(side)
    const { chain, token } = side
    setPayChosenBy('user')
    setPay({ chain, token: payable(token, chain, balances) })
  }

  return {
    pay,
    receive,
    lists,
    chooseChain: (half: 'pay' | 'receive', chain: string) => choose(half, { chain, token: null }),
    chooseToken: (half: 'pay' | 'receive', token: SwapToken) =>
      choose(half, { chain: (half === 'pay' ? pay : receive).chain, token }),
    canFlip,
    flip,
  }
}
