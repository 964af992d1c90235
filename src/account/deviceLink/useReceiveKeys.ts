import { useEffect, useState } from 'react'
import type { DeviceCode } from '../../links/deviceCode'
import { writeCache } from '../../platform/cache'
import { trustAddresses } from '../../wallet/contacts/trustedAddresses'
import { mpc2 } from '../keys/bridge'
import { useSession } from '../session'
import { cacheKey } from '../sessionCache'
import { followTransfer, type ReceiveAnswer, type Transfer } from './followTransfer'

type ReceiveSession = DeviceCode & { sas: string }

/** Whether the screen is still there or not, the wallets can be used once their keys are. */
async function receive(userId: number, sessionId: string): Promise<ReceiveAnswer> {
  const answer = await mpc2.call('deviceLinkReceive', { userId, sessionId })
  if (answer.state === 'done') {
    await useSession.getState().loadWallet()
    await trustAddresses(userId, answer.trusted ?? [])
    // Whoever sent them may never have written the recovery code down.
    await writeCache(cacheKey.codeUnproved(userId), Date.now())
  }
  return answer
}

/** Waits for the keys of the account's wallets. Each attempt has one session with the old device. */
export function useReceiveKeys(userId: number) {
  const [attempt, setAttempt] = useState(1)
  const [session, setSession] = useState<ReceiveSession>()
  const [transfer, setTransfer] = useState<Transfer>({ status: 'waiting' })

  useEffect(() => {
    let current = true
    let stop = () => {}
    setSession(undefined)
    setTransfer({ status: 'waiting' })
    mpc2.call('deviceLinkStartReceive').then(
      (started) => {
        if (!current) return
        setSession(started)
        stop = followTransfer(() => receive(userId, started.sessionId), setTransfer)
      },
      (err: Error) => {
        if (current) setTransfer({ status: 'failed', reason: err.message || '创建会话失败' })
      },
    )
    return () => {
      current = false
      stop()
    }
  }, [userId, attempt])

  return { session, transfer, regenerate: () => setAttempt((last) => last + 1) }
}
