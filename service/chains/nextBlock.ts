/** What a chain does with its next block, one piece of work for each transaction. */
export function nextBlock(delayMs: number) {
  const timers = new Set<NodeJS.Timeout>()
  return {
    /** Anybody can send a transaction: one that cannot be worked off must not end the service. */
    soon(work: () => void) {
      const timer = setTimeout(() => {
        timers.delete(timer)
        try {
          work()
        } catch (error) {
          console.error('A transaction was left out of its block', error)
        }
      }, delayMs)
      timers.add(timer)
    },
    stop() {
      for (const timer of timers) clearTimeout(timer)
    },
  }
}
