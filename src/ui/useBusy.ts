import { useRef, useState } from 'react'

/** Runs one request at a time; further taps do nothing until it has ended. */
export function useBusy() {
  const [busy, setBusy] = useState(false)
  const isRunning = useRef(false)

  async function run(work: () => Promise<unknown>) {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    try {
      await work()
    } finally {
      isRunning.current = false
      setBusy(false)
    }
  }
  return { busy, run }
}
