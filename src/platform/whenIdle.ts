/** Resolves when nothing is being drawn or tapped, for work that nobody waits for. */
export const whenIdle = () =>
  new Promise<void>((resolve) => {
    // Not every browser can tell, and one that is always busy never does.
    const canTell = 'requestIdleCallback' in globalThis
    if (canTell) requestIdleCallback(() => resolve())
    setTimeout(resolve, canTell ? 2000 : 100)
  })
