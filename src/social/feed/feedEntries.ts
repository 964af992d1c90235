import type { Post, RadarSignal } from '../../api/social'

type Item = { key: string; post: Post } | { key: string; signal: RadarSignal }
export type FeedEntry = Item | { key: string; strip: 'live' | 'groups' }

/** Number of posts above each strip. In a shorter feed, the strip comes last. */
const PLACES = { live: 3, groups: 10 } as const

const timeOf = (time: string) => Date.parse(time) || 0

/**
 * Merges posts and signals, newest first. Signals older than the last post are left out until the whole feed
 * is loaded.
 */
export function withSignals(
  posts: readonly Post[],
  signals: readonly RadarSignal[],
  isComplete = false,
): Item[] {
  const items: Item[] = []
  const remaining = [...signals]
  const addSignal = (signal: RadarSignal) => items.push({ key: `signal-${signal.id}`, signal })
  for (const post of posts) {
    while (remaining[0] && timeOf(remaining[0].blockTime) >= timeOf(post.createdAt)) {
      addSignal(remaining.shift() as RadarSignal)
    }
    items.push({ key: `post-${post.id}`, post })
  }
  if (isComplete) remaining.forEach(addSignal)
  return items
}

/** Inserts the strips that aren't empty. */
export function feedEntries(
  items: readonly Item[],
  shown: { live: boolean; groups: boolean },
): FeedEntry[] {
  const entries: FeedEntry[] = [...items]
  if (items.length === 0) return entries
  // Starts with the last strip, so that the other positions stay valid.
  for (const strip of ['groups', 'live'] as const) {
    if (shown[strip]) {
      entries.splice(Math.min(PLACES[strip], items.length), 0, { key: `ins-${strip}`, strip })
    }
  }
  return entries
}
