/** Schedules the confirmation of each transaction for the next block. */
export function nextBlock(delayMs: number) {
  const timers = new Set<NodeJS.Timeout>()
  return {
    /** Catches errors: a transaction by a stranger must not crash the service. */
    soon(task: () => void) {
      const timer = setTimeout(() => {
        timers.delete(timer)
        try {
          task()
        } catch (error) {
          console.error('Could not confirm a transaction', error)
        }
      }, delayMs)
      timers.add(timer)
    },
    stop() {
      for (const timer of timers) clearTimeout(timer)
    },
  }
}
