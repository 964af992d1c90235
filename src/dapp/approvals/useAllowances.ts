/*
 * Keeps a wallet's list of active allowances current and sends the transactions that revoke them.
 * A search adds each find to the list at once, then drops what it no longer confirms, and repeats
 * while transactions are pending. `revoke` records the hash of what it sent in `sent`, and
 * `removeSettled` takes that hash to search again before it drops the entry.
 */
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

/** Interval between checks of pending transactions. */
const POLL_MS = 4000

type PendingRevocation = { allowance: Allowance; hash: string }

/** Replaces an allowance in its place, or appends it. */
function upsert(list: Allowance[], fresh: Allowance) {
  const key = keyOf(fresh)
  const isShown = list.some((allowance) => keyOf(allowance) === key)
  return isShown
    ? list.map((allowance) => (keyOf(allowance) === key ? fresh : allowance))
    : [...list, fresh]
}

/** Loads the approvals of the active wallet and revokes them. */
export function useAllowances() {
  const user = useSession((session) => session.user)
  const wallet = useSession((session) => session.wallet)
  const [allowances, setAllowances] = useState<Allowance[]>([])
  const [status, setStatus] = useState<'loading' | 'incomplete' | 'complete'>('loading')
  const [signing, setSigning] = useState<string | null>(null)
  const [sent, setSent] = useState<PendingRevocation[]>([])
  const walletId = wallet?.id
  const owner = wallet?.addresses?.EVM

  const search = useRef(new AbortController())

  /** Searches again until no pending transaction can change the result. */
  const reload = useCallback(async () => {
    // Each search keeps the signal of its own controller. An older one that resumes after an await
    // finds its signal aborted and leaves the state to the newer search.
    search.current.abort()
    search.current = new AbortController()
    const { signal } = search.current
    if (!walletId || !owner) return
    const onFound = (allowance: Allowance) => {
      if (!signal.aborted) setAllowances((before) => upsert(before, allowance))
    }
    let pending: string
    do {
      // Read before the search, so that a transaction that settles during the search changes this
      // value and causes another round.
      pending = await pendingTransactions(walletId)
      const result = await activeAllowances({ walletId, owner, signal, onFound }).catch(() => null)
      if (signal.aborted) return
      // Entries stay visible during a search and are removed only once it has a result. A failed
      // search gives null, keeps the list and ends as "incomplete" if nothing is pending.
      if (result)
        setAllowances((before) => before.filter((known) => result.found.has(keyOf(known))))
      setStatus(pending ? 'loading' : result?.isComplete ? 'complete' : 'incomplete')
      while (pending && !signal.aborted && pending === (await pendingTransactions(walletId))) {
        await wait(POLL_MS)
      }
    } while (pending && !signal.aborted)
  }, [walletId, owner])

  useEffect(() => {
    // Runs again when the wallet or its address changes. Without the reset, the allowances of the
    // previous wallet would stay on screen until the new search ends.
    setAllowances([])
    setStatus('loading')
    void reload()
    return () => search.current.abort()
  }, [reload])

  /** Returns the transaction hash. */
  async function revoke(allowance: Allowance): Promise<string> {
    if (!user || !wallet) throw new Error('钱包未派生 EVM 地址')
    setSigning(keyOf(allowance))
    try {
      const signer = { userId: user.id, wallet: walletRef(wallet) }
      const { txHash: hash } = await sendRevocation(allowance, owner ?? '', signer)
      setSent((before) => [...before, { allowance, hash }])
      return hash
    } finally {
      setSigning(null)
    }
  }

  async function removeSettled(hash: string) {
    await reload()
    setSent((before) => before.filter((revocation) => revocation.hash !== hash))
  }

  return { owner, allowances, status, reload, signing, sent, revoke, removeSettled }
}

type Signer = { userId: number; wallet: ReturnType<typeof walletRef> }

async function sendRevocation(allowance: Allowance, from: string, signer: Signer) {
  const { chain, token, spender, nftId } = allowance
  // The ID "0" is a non-empty string, so it takes this branch as well.
  if (nftId) {
    const terms = { pays: [], risks: [UNKNOWN_RESULT] }
    return callContract({ chain, from, to: token, data: revokeCall(allowance), terms, ...signer })
  }
  // Approves an amount of 0. This data only serves to estimate the fee, because the signer gets
  // the token and spender instead.
  const data = `0x095ea7b3${padUint(spender)}${padUint(0)}`
  const { amount } = await estimateEvmCallFee(chain, from, token, data)
  return payAgreed(chain, defaultMaxFee(chain, amount), (agreed) =>
    signMpc().call('revoke', { chain, tokenAddress: token, spender, ...signer, ...agreed }),
  )
}
