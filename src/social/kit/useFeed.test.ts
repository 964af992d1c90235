/*
 * Runs the real feed store against a mocked service and a mocked session, and checks what the list
 * shows after paging, failures, a change of user, blocking and likes. The store lives as long as
 * the module, so the tests share it and each one starts by resetting it through the session.
 * Answers are queued on the mocks in the order in which the store asks for them, and deferred ones
 * let a test act while a request is still open.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Post } from '../../api/social'

/**
 * Vitest moves `vi.mock` above the imports, so the object that its factory uses has to be hoisted
 * as well.
 */
const service = vi.hoisted(() => ({ feed: vi.fn(), like: vi.fn() }))
vi.mock('../../api/social', () => ({ Social: service }))
// A real zustand store, because the feed subscribes to the session and the tests change the user
// with `setState`.
vi.mock('../../account/session', async () => {
  const { create } = await import('zustand')
  return { useSession: create(() => ({ user: { id: 1 } as { id: number } | null })) }
})

import { useSession } from '../../account/session'
import { useChat } from '../../chat/store/useChat'
import { useFeed } from './useFeed'

const post = (id: number, fields: Partial<Post> = {}) => ({ id, likeCount: 2, ...fields }) as Post
const page = (from: number, count: number, nextCursor: string | null) => ({
  list: Array.from({ length: count }, (_, index) => post(from + index)),
  nextCursor,
})
const shownIds = () => useFeed.getState().discover.posts.map(({ id }) => id)

/** A response that the test sends later. */
function deferred<Answer>() {
  let respond!: (value: Answer) => void
  let fail!: (reason: unknown) => void
  const promise = new Promise<Answer>((resolve, reject) => {
    respond = resolve
    fail = reject
  })
  return { promise, respond, fail }
}

// The feed clears itself only when the user's ID changes. Going through null forces that even if
// the last test ended with user 1.
beforeEach(() => {
  useSession.setState({ user: null })
  useSession.setState({ user: { id: 1 } as never })
  service.feed.mockReset()
  service.like.mockReset()
})

test('pages contain no duplicates, and short ones are filled up', async () => {
  const { reload, loadMore } = useFeed.getState()
  // Post 20 is in both pages and must show once. The second page has only 3 of 20 posts but a
  // cursor, so the same load goes on to 'b' and ends with posts 1 to 24.
  service.feed.mockResolvedValueOnce(page(1, 20, 'a')).mockResolvedValueOnce(page(20, 3, 'b'))
  service.feed.mockResolvedValueOnce(page(23, 2, null))
  await reload('discover')
  // The second call finds the feed loading and returns without a request, so 'a' is asked for
  // once.
  await Promise.all([loadMore('discover'), loadMore('discover')])
  await loadMore('discover') // the last page
  expect(shownIds()).toEqual(Array.from({ length: 24 }, (_, index) => index + 1))
  expect(service.feed.mock.calls.map(([{ cursor }]) => cursor)).toEqual([null, 'a', 'b'])
})

test('a failed page keeps the list and can be retried', async () => {
  const { reload, loadMore } = useFeed.getState()
  service.feed
    .mockResolvedValueOnce(page(1, 20, 'a'))
    .mockRejectedValueOnce(new Error('no network'))
  await reload('discover')
  await loadMore('discover')
  expect(useFeed.getState().discover).toMatchObject({ status: 'failed', cursor: 'a' })
  service.feed.mockResolvedValueOnce(page(21, 1, null))
  await loadMore('discover')
  expect(shownIds()).toHaveLength(21)
})

test('a response for the previous user is ignored', async () => {
  const response = deferred()
  service.feed.mockReturnValueOnce(response.promise)
  const load = useFeed.getState().reload('discover')
  // The new user arrives while the request is open. The store then forgets its running load, so
  // the late page no longer matches and is dropped.
  useSession.setState({ user: { id: 2 } as never })
  response.respond(page(1, 20, null))
  await load
  expect(shownIds()).toEqual([])
})

test('blocking a user in a chat also removes them from the feed', async () => {
  const by = (userId: number) => ({ author: { userId } }) as Partial<Post>
  service.feed.mockResolvedValueOnce({ list: [post(1, by(7)), post(2, by(8))], nextCursor: null })
  await useFeed.getState().reload('discover')
  useChat.setState({ blockedIds: [7] })
  expect(shownIds()).toEqual([2])
})

test("the last of several taps wins, and a failure restores the service's state", async () => {
  const { reload, like } = useFeed.getState()
  const shown = () => useFeed.getState().discover.posts[0] as Post
  service.feed.mockResolvedValueOnce(page(1, 1, null))
  await reload('discover')

  const first = deferred()
  service.like.mockReturnValueOnce(first.promise).mockRejectedValueOnce(new Error('refused'))
  // The first tap sends true and waits. The second only changes the desired state to false and
  // gets the same promise. Once true is confirmed, false is sent and refused, so the post returns
  // to liked with 3 likes, and both calls return true.
  const liking = like(shown())
  expect(shown()).toMatchObject({ liked: true, likeCount: 3 })
  const secondLike = like(shown())
  expect(shown()).toMatchObject({ liked: false, likeCount: 2 })
  first.respond({})
  expect(await Promise.all([liking, secondLike])).toEqual([true, true])
  expect(service.like.mock.calls).toEqual([
    [1, true],
    [1, false],
  ])
  expect(shown()).toMatchObject({ liked: true, likeCount: 3 })
})
