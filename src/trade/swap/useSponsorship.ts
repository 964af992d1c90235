import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useEffect, useState } from 'react'
import { useSession } from '../../account/session'
import { Gas, type GasQuote, type GasStatus, type SwapToken } from '../../api/wallet'
import { isPositive } from './amountEntry'
import { isSponsorshipOffered, sponsoredFee, sponsorshipText } from './fees'

type Payment = { chain: string; isCross: boolean; token: SwapToken | null; amount: string }

/** Whether the service pays the network fee of this swap. */
export function useSponsorship({ chain, isCross, token, amount }: Payment) {
  const [status, setStatus] = useState<GasStatus | null>(null)
  const [wanted, setWanted] = useState(true)
  const [quote, setQuote] = useState<GasQuote | null>(null)
  const offered = isSponsorshipOffered(status, chain, isCross)
  const estGasNative = sponsoredFee(chain, token)

  const isSignedIn = useSession(({ user }) => user !== null)
  useFocusEffect(
    useCallback(() => {
      if (isSignedIn) Gas.status().then(setStatus, () => {}) // without it the user pays
    }, [isSignedIn]),
  )

  useEffect(() => setWanted(offered), [offered])

  // What a top-up has changed is asked about anew.
  const balance = status?.balanceUsd
  const asks = offered && wanted && isPositive(amount)
  // Every amount is judged anew.
  useEffect(() => {
    setQuote(null)
    if (!asks) return
    let current = true
    Gas.quote({ chain, biz: 'swap', estGasNative }).then(
      (answer) => current && setQuote(answer),
      () => current && setQuote({ ok: false }), // then the user pays
    )
    return () => {
      current = false
    }
  }, [asks, amount, chain, estGasNative, balance])

  return {
    offered,
    wanted,
    setWanted,
    isSponsored: offered && wanted && !!quote?.ok,
    isFree: offered && wanted && quote?.ok === true && quote.mode === 'free',
    /** What it takes from the gas balance at most, in dollars. */
    chargeUsd: offered && wanted && quote?.ok ? quote.chargeUsd : undefined,
    estGasNative,
    /** A Chinese source text. */
    hint: offered && wanted ? sponsorshipText(quote) : '',
  }
}
