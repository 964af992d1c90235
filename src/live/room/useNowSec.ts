import { useEffect, useState } from 'react'
import { clockNow } from '../store/clock'

/** Returns the service's time in Unix seconds, and updates every second. */
export function useNowSec(): number {
  const [now, setNow] = useState(clockNow)
  useEffect(() => {
    const timer = setInterval(() => setNow(clockNow()), 1000)
    return () => clearInterval(timer)
  }, [])
  return Math.floor(now / 1000)
}
