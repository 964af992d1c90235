import { useRef, useState } from 'react'

/** Runs one request for each person at a time; further taps do nothing until it has ended. */
export function useBusyPeople() {
  const running = useRef(new Set<number>())
  const [busyIds, setBusyIds] = useState<ReadonlySet<number>>(new Set())

  async function run(userId: number, work: () => Promise<unknown>) {
    if (running.current.has(userId)) return
    running.current.add(userId)
    setBusyIds(new Set(running.current))
    try {
      await work()
    } finally {
      running.current.delete(userId)
      setBusyIds(new Set(running.current))
    }
  }

  return { busyIds, run }
}
