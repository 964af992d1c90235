/** Resolves when nothing is being drawn or tapped, for work that nobody waits for. */
export const whenIdle = () =>
  new Promise<void>((resolve) => {
    // Browsers without it have a timer.
    if ('requestIdleCallback' in globalThis) requestIdleCallback(() => resolve(), { timeout: 2000 })
    else setTimeout(resolve, 100)
  })
