import { useCallback, useEffect, useRef, useState } from 'react'
import { signMpc } from '../../account/keys/bridge'
import { useSession } from '../../account/session'
import { payAgreed } from '../../wallet/fees/agreedFee'
import { estimateEvmCallFee } from '../../wallet/fees/estimateFee'
import { padUint } from '../../wallet/padUint'
import { walletRef } from '../../wallet/send/walletRef'
import type { Allowance } from './allowance'
import { keyOf, standingAllowances } from './standingAllowances'

/** Until an approval that is on its way has come into force. */
const AGAIN_MS = 4000

type Sent = { allowance: Allowance; hash: string }

/** What the active wallet allows others, and how to take it back. */
export function useAllowances() {
  const user = useSession((session) => session.user)
  const wallet = useSession((session) => session.wallet)
  const [standing, setStanding] = useState<Allowance[]>([])
  /** All were read, and none is left. */
  const [hasNone, setHasNone] = useState(false)
  const [signing, setSigning] = useState<string | null>(null)
  const [sent, setSent] = useState<Sent[]>([])
  const walletId = wallet?.id
  const owner = wallet?.addresses?.EVM

  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const latest = useRef(0)

  const reload = useCallback(async () => {
    clearTimeout(timer.current)
    if (!walletId || !owner) return
    latest.current += 1
    const own = latest.current
    const answer = await standingAllowances(walletId, owner).catch(() => null)
    if (own !== latest.current || !answer) return
    const { allowances, isComplete, isChanging } = answer
    setStanding(allowances)
    setHasNone(isComplete && !isChanging && allowances.length === 0)
    if (isChanging) timer.current = setTimeout(() => void reload(), AGAIN_MS)
  }, [walletId, owner])

  useEffect(() => {
    setStanding([])
    setHasNone(false)
    void reload()
    return () => {
      latest.current += 1
      clearTimeout(timer.current)
    }
  }, [reload])

  /** Answers the hash once the revocation is on its way. */
  async function revoke(allowance: Allowance): Promise<string> {
    if (!user || !wallet) throw new Error('钱包未派生 EVM 地址')
    const { chain, token: tokenAddress, spender } = allowance
    setSigning(keyOf(allowance))
    try {
      const args = { chain, tokenAddress, spender, userId: user.id, wallet: walletRef(wallet) }
      const data = `0x095ea7b3${padUint(spender)}${padUint(0)}`
      const { amount } = await estimateEvmCallFee(chain, owner ?? '', tokenAddress, data)
      const answer = await payAgreed(chain, amount, (agreed) =>
        signMpc().call('revoke', { ...args, ...agreed }),
      )
      setSent((before) => [...before, { allowance, hash: answer.txHash }])
      return answer.txHash
    } finally {
      setSigning(null)
    }
  }

  async function followUp(hash: string) {
    await reload()
    setSent((before) => before.filter((one) => one.hash !== hash))
  }

  return { owner, standing, hasNone, signing, sent, revoke, followUp }
}
