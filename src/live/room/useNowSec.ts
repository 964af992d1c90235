import { useEffect, useState } from 'react'

/** The device's time in unix seconds, as it goes on. */
export function useNowSec(): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000)
    return () => clearInterval(timer)
  }, [])
  return Math.floor(now / 1000)
}
