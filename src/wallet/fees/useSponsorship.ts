import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useEffect, useState } from 'react'
import { useSession } from '../../account/session'
import { Gas, type GasQuote, type GasStatus } from '../../api/wallet'
import { reusableAuthorization } from '../authorizeGas'
import { isSponsoredChain } from '../send/rules/sponsorship'

type Payment = {
  request: Parameters<typeof reusableAuthorization>[0] & { biz: 'transfer' | 'swap' }
  /** Some payments are never sponsored. */
  canBe: boolean
  /** Whether help is taken as long as the user has not said anything. */
  isTaken: (status: GasStatus) => boolean
  /** Each is judged anew; for nothing nobody asks. */
  amount?: string
}

/** Whether the service pays the network fee of a payment, and on what terms. */
export function useSponsorship({ request, canBe, isTaken, amount }: Payment) {
  const isSignedIn = useSession(({ user }) => user !== null)
  const [status, setStatus] = useState<GasStatus | null>(null)
  const [ticked, setWanted] = useState<boolean | null>(null)
  const [answer, setAnswer] = useState<{ question: string; quote: GasQuote }>()
  const offered = canBe && isSponsoredChain(status, request.chain)
  const wanted = offered && !!status && (ticked ?? isTaken(status))
  // What a top-up has changed is asked about anew.
  const question =
    wanted && amount !== '0' ? JSON.stringify([request, amount, status.balanceUsd]) : ''
  const quote = question && answer?.question === question ? answer.quote : null

  const askStatus = useCallback(() => {
    if (isSignedIn) Gas.status().then(setStatus, () => {}) // without it the user pays
  }, [isSignedIn])
  // Whoever comes back from the gas balance may have filled it.
  useFocusEffect(askStatus)

  useEffect(() => {
    if (!offered) setWanted(null)
  }, [offered])

  useEffect(() => {
    if (!question) return
    const granted = reusableAuthorization(request)
    if (granted) return setAnswer({ question, quote: granted.quote })
    let current = true
    const { fromAddress: _, walletId: __, ...payment } = request
    Gas.quote(payment)
      .catch(() => null) // then the user pays, and is told so
      .then((quote) => current && setAnswer({ question, quote: quote ?? { ok: false } }))
    return () => {
      current = false
    }
  }, [question])

  return {
    status,
    askStatus,
    offered,
    wanted,
    setWanted,
    quote,
    /** Nobody knows yet who pays. */
    quoting: !!question && !quote,
    isSponsored: quote?.ok === true,
    isFree: quote?.ok === true && quote.mode === 'free',
    /** What it takes from the gas balance at most, in dollars. */
    chargeUsd: quote?.ok ? quote.chargeUsd : undefined,
  }
}
