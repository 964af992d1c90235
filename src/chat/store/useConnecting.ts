import { useEffect, useState } from 'react'
import { useSession } from '../../account/session'
import { useChat } from './useChat'

/** A short break is nobody's concern. */
const SHORT_MS = 2000

/** No news has come for a while, since the service cannot be reached. */
export function useConnecting(): boolean {
  const isApart = useChat(({ wsStatus }) => wsStatus !== 'open')
  const isSignedIn = useSession(({ user }) => user !== null)
  const [isLong, setIsLong] = useState(false)

  useEffect(() => {
    if (!isApart) return
    const timer = setTimeout(() => setIsLong(true), SHORT_MS)
    return () => {
      clearTimeout(timer)
      setIsLong(false)
    }
  }, [isApart])

  return isApart && isLong && isSignedIn
}
