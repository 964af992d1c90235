const listeners = new Set<() => void>()

/** Subscribes to notifications about new posts. Returns the function to unsubscribe. */
export function onFeedTickle(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export function feedTickled() {
  for (const listener of listeners) listener()
}
