const listeners = new Set<() => void>()

/** Hears of news for the social feed. Answers how to stop. */
export function onFeedTickle(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export function feedTickled() {
  for (const listener of listeners) listener()
}
