/*
 * Tests the two steps that build the feed: withSignals merges posts and signals by time, and
 * feedEntries then inserts the strips. Each table writes the expected order as a compact string.
 */
import { expect, test } from 'vitest'
import type { Post, RadarSignal } from '../../api/social'
import { feedEntries, withSignals } from './feedEntries'

/**
 * An id is enough here, because without signals withSignals never reads a post's time.
 */
const posts = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: index + 1 }) as Post)

// L is the live strip and G the groups strip. With 5 posts, G can't stand after the tenth and
// moves to the end.
test.each([
  [12, true, true, 'ppp L ppppppp G pp'],
  [12, false, true, 'pppppppppp G pp'],
  [5, true, true, 'ppp L pp G'],
  [2, true, true, 'pp L G'],
  [0, true, true, ''],
  [3, false, false, 'ppp'],
])(
  'strips are inserted into %i posts (live rooms: %j, groups: %j)',
  (count, live, groups, expected) => {
    const marks = feedEntries(withSignals(posts(count), []), { live, groups }).map((entry) =>
      'strip' in entry ? (entry.strip === 'live' ? ' L ' : ' G ') : 'p',
    )
    expect(marks.join('').replaceAll('  ', ' ').trim()).toBe(expected)
  },
)

test.each([
  [[5, 3], [6, 4, 4, 1], true, 's6 p5 s4 s4 p3 s1'],
  [[5, 3], [6, 4, 1], false, 's6 p5 s4 p3'],
  [[], [2, 1], true, 's2 s1'],
])(
  'posts of %j and signals of %j are sorted by time (whole feed loaded: %j)',
  (posts, signals, isComplete, order) => {
    // Takes minutes of one digit only, since the leading zero is fixed.
    const at = (minute: number) => `2027-01-01T00:0${minute}:00Z`
    const items = withSignals(
      posts.map((minute) => ({ id: minute, createdAt: at(minute) }) as Post),
      signals.map((minute) => ({ id: minute, blockTime: at(minute) }) as RadarSignal),
      isComplete,
    )
    // Shortens the keys, so 'signal-6' becomes 's6' and 'post-5' becomes 'p5'.
    expect(items.map(({ key }) => key.replace(/^(.)\w+-/, '$1')).join(' ')).toBe(order)
  },
)
