import { useEffect, useState } from 'react'
import { Gas, type GasQuote, type GasRequest, type GasStatus } from '../../api/wallet'
import { isSponsorshipOffered } from './rules/sponsorship'

/** Whether the service pays the network fee of this transfer, and on what terms. */
export function useSponsorship(request: GasRequest, native: boolean) {
  const { chain, estGasNative, toAddress, tokenAddress } = request
  const [status, setStatus] = useState<GasStatus | null>(null)
  const [wanted, setWanted] = useState(false)
  const [quote, setQuote] = useState<GasQuote | null>(null)
  const [quoting, setQuoting] = useState(false)
  const offered = isSponsorshipOffered(status, chain, native)

  const askStatus = () => void Gas.status().then(setStatus, () => {}) // without it the user pays

  useEffect(askStatus, [])

  useEffect(() => {
    if (!offered) setWanted(false)
  }, [offered])

  useEffect(() => {
    setQuote(null)
    if (!wanted || !offered) return
    let current = true
    setQuoting(true)
    Gas.quote({ chain, biz: 'transfer', estGasNative, toAddress, tokenAddress })
      .then(
        (answer) => current && setQuote(answer),
        () => {}, // without a quote the user pays
      )
      .finally(() => current && setQuoting(false))
    return () => {
      current = false
      setQuoting(false)
    }
  }, [wanted, offered, chain, estGasNative, toAddress, tokenAddress])

  return {
    status,
    askStatus,
    offered,
    wanted,
    setWanted,
    quote,
    quoting,
    sponsored: wanted && !!quote?.ok,
  }
}
