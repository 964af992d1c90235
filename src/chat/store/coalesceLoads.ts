/**
 * Single flight: runs one load at a time. Calls during a load share one further load, because the response to the
 * current one may already be outdated.
 */
export function coalesceLoads(load: () => Promise<void>) {
  let running: Promise<void> | null = null
  let next: Promise<void> | null = null

  function start(): Promise<void> {
    running = load().finally(() => {
      running = null
    })
    return running
  }

  return (): Promise<void> => {
    if (!running) return start()
    next ??= running.then(() => {
      next = null
      return start()
    })
    return next
  }
}
