/** Resolves when the app is idle. For work that nobody waits for. */
export const whenIdle = () =>
  new Promise<void>((resolve) => {
    // Safari has no `requestIdleCallback`. The timeout is for pages that are never idle.
    const canTell = 'requestIdleCallback' in globalThis
    if (canTell) requestIdleCallback(() => resolve())
    setTimeout(resolve, canTell ? 2000 : 100)
  })
