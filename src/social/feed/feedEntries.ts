import type { Post, RadarSignal } from '../../api/social'

type Item = { key: string; post: Post } | { key: string; signal: RadarSignal }
export type FeedEntry = Item | { key: string; strip: 'live' | 'groups' }

/** After how many items each strip stands; a shorter feed has it at its end. */
const PLACES = { live: 3, groups: 10 } as const

const timeOf = (time: string) => Date.parse(time) || 0

/**
 * Posts and the latest signals, each newest first, in one list. What is older than the last post
 * waits until the feed is there to its end.
 */
export function withSignals(
  posts: readonly Post[],
  signals: readonly RadarSignal[],
  isComplete = false,
): Item[] {
  const items: Item[] = []
  const waiting = [...signals]
  const take = (signal: RadarSignal) => items.push({ key: `signal-${signal.id}`, signal })
  for (const post of posts) {
    while (waiting[0] && timeOf(waiting[0].blockTime) >= timeOf(post.createdAt)) {
      take(waiting.shift() as RadarSignal)
    }
    items.push({ key: `post-${post.id}`, post })
  }
  if (isComplete) waiting.forEach(take)
  return items
}

/** The items with the strips that have something to show between them. */
export function feedEntries(
  items: readonly Item[],
  shown: { live: boolean; groups: boolean },
): FeedEntry[] {
  const entries: FeedEntry[] = [...items]
  if (items.length === 0) return entries
  // From the end, so that the first strip does not move the place of the second.
  for (const strip of ['groups', 'live'] as const) {
    if (shown[strip]) {
      entries.splice(Math.min(PLACES[strip], items.length), 0, { key: `ins-${strip}`, strip })
    }
  }
  return entries
}
