import type { Service } from './context'

/**
 * Runs a background job repeatedly until the service stops, and then waits for the current run. Runs never overlap,
 * and a failed run doesn't prevent the next one.
 */
export function runPeriodically(
  { app }: Pick<Service, 'app'>,
  intervalMs: number,
  job: () => Promise<void>,
  errorMessage: string,
) {
  let running: Promise<void> | undefined
  const timer = setInterval(() => {
    running ??= job()
      .catch((error) => console.error(errorMessage, error))
      .finally(() => {
        running = undefined
      })
  }, intervalMs)
  app.addHook('onClose', async () => {
    clearInterval(timer)
    await running
  })
}
