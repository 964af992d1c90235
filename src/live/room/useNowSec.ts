import { useEffect, useState } from 'react'
import { clockNow } from '../store/clock'

/** The service's time in unix seconds, as it goes on: the room's times are told in it. */
export function useNowSec(): number {
  const [now, setNow] = useState(clockNow)
  useEffect(() => {
    const timer = setInterval(() => setNow(clockNow()), 1000)
    return () => clearInterval(timer)
  }, [])
  return Math.floor(now / 1000)
}
