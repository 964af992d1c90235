import { expect, test } from 'vitest'
import type { Post } from '../../api/social'
import { feedEntries } from './feedEntries'

const posts = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ id: index + 1 }) as Post)

test.each([
  [12, true, true, 'ppp L ppppppp G pp'],
  [12, false, true, 'pppppppppp G pp'],
  [5, true, true, 'ppp L pp G'],
  [2, true, true, 'pp L G'],
  [0, true, true, ''],
  [3, false, false, 'ppp'],
])('%i posts, live: %j, groups: %j', (count, live, groups, expected) => {
  const marks = feedEntries(posts(count), { live, groups }).map((entry) =>
    'post' in entry ? 'p' : entry.strip === 'live' ? ' L ' : ' G ',
  )
  expect(marks.join('').replaceAll('  ', ' ').trim()).toBe(expected)
})
