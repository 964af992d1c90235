import { useCallback, useEffect, useRef, useState } from 'react'
import { UNKNOWN_RESULT } from '../../../workers/chains/simulationResult'
import { signMpc } from '../../account/keys/bridge'
import { useSession } from '../../account/session'
import { wait } from '../../platform/durations'
import { defaultMaxFee, payAgreed } from '../../wallet/fees/agreedFee'
import { callContract } from '../../wallet/fees/callContract'
import { estimateEvmCallFee } from '../../wallet/fees/estimateFee'
import { padUint } from '../../wallet/padUint'
import { walletRef } from '../../wallet/send/walletRef'
import { activeAllowances, keyOf, pendingTransactions } from './activeAllowances'
import { type Allowance, revokeCall } from './allowance'

/** Between two looks at whether an approval that is on its way has come into force. */
const AGAIN_MS = 4000

type Sent = { allowance: Allowance; hash: string }

/** What is shown already stays where it is. */
function withFresh(shown: Allowance[], fresh: Allowance) {
  const key = keyOf(fresh)
  const isShown = shown.some((one) => keyOf(one) === key)
  return isShown ? shown.map((one) => (keyOf(one) === key ? fresh : one)) : [...shown, fresh]
}

/** What the active wallet allows others, and how to take it back. */
export function useAllowances() {
  const user = useSession((session) => session.user)
  const wallet = useSession((session) => session.wallet)
  const [standing, setStanding] = useState<Allowance[]>([])
  const [status, setStatus] = useState<'loading' | 'incomplete' | 'complete'>('loading')
  const [signing, setSigning] = useState<string | null>(null)
  const [sent, setSent] = useState<Sent[]>([])
  const walletId = wallet?.id
  const owner = wallet?.addresses?.EVM

  const look = useRef(new AbortController())

  /** Until nothing is on its way any more that could change the answer. */
  const reload = useCallback(async () => {
    look.current.abort()
    look.current = new AbortController()
    const { signal } = look.current
    if (!walletId || !owner) return
    const onFound = (allowance: Allowance) => {
      if (!signal.aborted) setStanding((before) => withFresh(before, allowance))
    }
    let waiting: string
    do {
      waiting = await pendingTransactions(walletId)
      const answer = await activeAllowances({ walletId, owner, signal, onFound }).catch(() => null)
      if (signal.aborted) return
      if (answer) setStanding((before) => before.filter((one) => answer.found.has(keyOf(one))))
      setStatus(waiting ? 'loading' : answer?.isComplete ? 'complete' : 'incomplete')
      while (waiting && !signal.aborted && waiting === (await pendingTransactions(walletId))) {
        await wait(AGAIN_MS)
      }
    } while (waiting && !signal.aborted)
  }, [walletId, owner])

  useEffect(() => {
    setStanding([])
    setStatus('loading')
    void reload()
    return () => look.current.abort()
  }, [reload])

  /** Answers the hash once the revocation is on its way. */
  async function revoke(allowance: Allowance): Promise<string> {
    if (!user || !wallet) throw new Error('钱包未派生 EVM 地址')
    setSigning(keyOf(allowance))
    try {
      const signer = { userId: user.id, wallet: walletRef(wallet) }
      const { txHash: hash } = await takeBack(allowance, owner ?? '', signer)
      setSent((before) => [...before, { allowance, hash }])
      return hash
    } finally {
      setSigning(null)
    }
  }

  async function followUp(hash: string) {
    await reload()
    setSent((before) => before.filter((one) => one.hash !== hash))
  }

  return { owner, standing, status, reload, signing, sent, revoke, followUp }
}

type Owner = { userId: number; wallet: ReturnType<typeof walletRef> }

async function takeBack(allowance: Allowance, from: string, signer: Owner) {
  const { chain, token, spender, piece } = allowance
  if (piece) {
    const terms = { pays: [], risks: [UNKNOWN_RESULT] }
    return callContract({ chain, from, to: token, data: revokeCall(allowance), terms, ...signer })
  }
  const data = `0x095ea7b3${padUint(spender)}${padUint(0)}`
  const { amount } = await estimateEvmCallFee(chain, from, token, data)
  return payAgreed(chain, defaultMaxFee(chain, amount), (agreed) =>
    signMpc().call('revoke', { chain, tokenAddress: token, spender, ...signer, ...agreed }),
  )
}
