import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useEffect, useState } from 'react'
import { Gas, type GasQuote, type GasRequest, type GasStatus } from '../../api/wallet'
import { unusedGas } from '../authorizeGas'
import { isSponsorshipOffered } from './rules/sponsorship'
import { sponsorRequest } from './sendTransfer'

type Payer = { from: string; walletId: number }

/**
 * Whether the service pays the network fee of this transfer, and on what terms. `isNeeded`: the wallet
 * cannot pay it, so that help is taken unless the user says no.
 */
export function useSponsorship(
  request: GasRequest,
  payer: Payer,
  native: boolean,
  isNeeded: boolean,
) {
  const [status, setStatus] = useState<GasStatus | null>(null)
  const [ticked, setWanted] = useState<boolean | null>(null)
  const [answer, setAnswer] = useState<{ asked: string; quote: GasQuote }>()
  const offered = isSponsorshipOffered(status, request.chain, native)
  const canHelp = (status?.freeLeft ?? 0) > 0 || (status?.balanceUsd ?? 0) > 0
  const wanted = offered && (ticked ?? (isNeeded && canHelp))
  // A filled gas balance may change the answer, so it is part of the question.
  const question = { ...request, ...payer, balance: status?.balanceUsd }
  const asked = wanted ? JSON.stringify(question) : ''
  const quote = asked && answer?.asked === asked ? answer.quote : null

  const askStatus = () => void Gas.status().then(setStatus, () => {}) // without it the user pays

  // Whoever comes back from the gas balance may have filled it.
  useFocusEffect(useCallback(askStatus, []))

  useEffect(() => {
    if (!offered) setWanted(null)
  }, [offered])

  useEffect(() => {
    if (!asked) return
    const granted = unusedGas(sponsorRequest({ ...request, ...payer }))
    if (granted) return setAnswer({ asked, quote: granted.quote })
    let current = true
    Gas.quote({ ...request, biz: 'transfer' })
      .catch(() => ({ ok: false })) // then the user pays, and is told so
      .then((quote) => current && setAnswer({ asked, quote: quote ?? { ok: false } }))
    return () => {
      current = false
    }
  }, [asked])

  return {
    status,
    askStatus,
    offered,
    wanted,
    setWanted,
    quote,
    /** Nobody knows yet who pays. */
    quoting: wanted && !quote,
    sponsored: quote?.ok === true,
    isFree: quote?.ok === true && quote.mode === 'free',
  }
}
