/*
 * Tells a signed-in user that the chat socket is down, and holds the answer back so that short
 * interruptions go unseen.
 */
import { useEffect, useState } from 'react'
import { useSession } from '../../account/session'
import { useChat } from './useChat'

const DELAY_MS = 2000

/** Returns true once the chat socket has been down for two seconds. */
export function useConnecting(): boolean {
  const isOffline = useChat(({ wsStatus }) => wsStatus !== 'open')
  const isSignedIn = useSession(({ user }) => user !== null)
  const [isLong, setIsLong] = useState(false)

  useEffect(() => {
    if (!isOffline) return
    const timer = setTimeout(() => setIsLong(true), DELAY_MS)
    return () => {
      clearTimeout(timer)
      // Without this reset, `isLong` would outlive the outage and the next one would count as long
      // at once.
      setIsLong(false)
    }
  }, [isOffline])

  return isOffline && isLong && isSignedIn
}
