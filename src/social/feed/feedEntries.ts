import type { Post } from '../../api/social'

export type FeedEntry = { key: string; post: Post } | { key: string; strip: 'live' | 'groups' }

/** After how many posts each strip stands; a shorter feed has it at its end. */
const PLACES = { live: 3, groups: 10 } as const

/** The posts with the strips that have something to show between them. */
export function feedEntries(
  posts: readonly Post[],
  shown: { live: boolean; groups: boolean },
): FeedEntry[] {
  const entries: FeedEntry[] = posts.map((post) => ({ key: `post-${post.id}`, post }))
  if (posts.length === 0) return entries
  // From the end, so that the first strip does not move the place of the second.
  for (const strip of ['groups', 'live'] as const) {
    if (shown[strip]) {
      entries.splice(Math.min(PLACES[strip], posts.length), 0, { key: `ins-${strip}`, strip })
    }
  }
  return entries
}
