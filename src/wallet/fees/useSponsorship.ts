import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useEffect, useState } from 'react'
import { useSession } from '../../account/session'
import { Gas, type GasQuote, type GasStatus } from '../../api/wallet'
import { reusableAuthorization } from '../authorizeGas'
import { isSponsoredChain } from '../send/rules/sponsorship'

type Payment = {
  request: Parameters<typeof reusableAuthorization>[0] & { biz: 'transfer' | 'swap' }
  /** Some payments are never sponsored. */
  isPossible: boolean
  /** The default until the user changes the checkbox. */
  isTaken: (status: GasStatus) => boolean
  /** A new amount needs a new quote, "0" needs none. */
  amount?: string
}

/** Loads whether the service pays the network fee of a payment, and at what price. */
export function useSponsorship({ request, isPossible, isTaken, amount }: Payment) {
  const isSignedIn = useSession(({ user }) => user !== null)
  const [status, setStatus] = useState<GasStatus | null>(null)
  const [ticked, setRequested] = useState<boolean | null>(null)
  const [answer, setAnswer] = useState<{ question: string; quote: GasQuote }>()
  const offered = isPossible && isSponsoredChain(status, request.chain)
  const isRequested = offered && !!status && (ticked ?? isTaken(status))
  // A top-up changes the balance, which needs a new quote.
  const question =
    isRequested && amount !== '0' ? JSON.stringify([request, amount, status.balanceUsd]) : ''
  const quote = question && answer?.question === question ? answer.quote : null

  const askStatus = useCallback(() => {
    if (isSignedIn) Gas.status().then(setStatus, () => {}) // if it fails, the user pays the fee
  }, [isSignedIn])
  // The user may have topped up the gas balance on another screen.
  useFocusEffect(askStatus)

  useEffect(() => {
    if (!offered) setRequested(null)
  }, [offered])

  useEffect(() => {
    if (!question) return
    const authorization = reusableAuthorization(request)
    if (authorization) return setAnswer({ question, quote: authorization.quote })
    let current = true
    const { fromAddress: _, walletId: __, ...payment } = request
    Gas.quote(payment)
      .catch(() => null) // the user pays, and sees a hint
      .then((quote) => current && setAnswer({ question, quote: quote ?? { ok: false } }))
    return () => {
      current = false
    }
  }, [question])

  return {
    status,
    askStatus,
    offered,
    isRequested: isRequested,
    setRequested,
    quote,
    /** The quote is loading. */
    quoting: !!question && !quote,
    isSponsored: quote?.ok === true,
    isFree: quote?.ok === true && quote.mode === 'free',
    /** Maximum charge to the gas balance, in dollars. */
    chargeUsd: quote?.ok ? quote.chargeUsd : undefined,
  }
}
