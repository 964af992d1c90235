/** Starts a long task that the user can cancel. It then resolves to null at once. */
export type Flow<T> = { promise: Promise<T | null>; cancel: () => void }

export function startFlow<T>(run: (signal: AbortSignal) => Promise<T | null>): Flow<T> {
  const controller = new AbortController()
  const { signal } = controller
  const cancelled = new Promise<null>((resolve) => {
    signal.addEventListener('abort', () => resolve(null))
  })
  return {
    promise: Promise.race([cancelled, run(signal)]),
    cancel: () => controller.abort(),
  }
}
