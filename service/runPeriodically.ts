import type { Service } from './context'

/**
 * Does some work again and again until the service stops, which waits for the last round. No round
 * begins before the one before it has ended, and one that fails is followed by the next.
 */
export function runPeriodically(
  { app }: Pick<Service, 'app'>,
  pauseMs: number,
  work: () => Promise<void>,
  complaint: string,
) {
  let running: Promise<void> | undefined
  const timer = setInterval(() => {
    running ??= work()
      .catch((error) => console.error(complaint, error))
      .finally(() => {
        running = undefined
      })
  }, pauseMs)
  app.addHook('onClose', async () => {
    clearInterval(timer)
    await running
  })
}
