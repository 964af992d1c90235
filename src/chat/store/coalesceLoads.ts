/**
 * Runs one load at a time. Who asks while one is under way gets a further one: the first may have
 * been answered before that happened which made them ask.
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
