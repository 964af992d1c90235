/*
 * Checks the loader, its cache and the pager against responses that arrive late, fail or come in
 * another order. The tests start requests without awaiting them, settle them by number and then
 * compare the state of the store. Numbers count from 0 in the order of the calls.
 */
import { expect, test } from 'vitest'
import { ApiError } from '../api/ApiError'
import { notifySessionChange } from '../api/sessionGuard'
import { createLoader, sharedLoader } from './loader'
import { createPager, type Page } from './pager'

/** Mocks requests that a test can answer in any order. */
function mockRequests<Answer>() {
  const pending: { resolve: (answer: Answer) => void; reject: (error: Error) => void }[] = []
  return {
    ask: () =>
      new Promise<Answer>((resolve, reject) => {
        pending.push({ resolve, reject })
      }),
    async answer(request: number, answer: Answer) {
      pending[request]?.resolve(answer)
      // Lets the promise callbacks run first, so that the store has handled the response when the
      // test reads it.
      await new Promise(setImmediate)
    },
    async fail(request: number, error = new Error('offline')) {
      pending[request]?.reject(error)
      await new Promise(setImmediate)
    },
    count: () => pending.length,
  }
}

test('a loader uses the response to its latest request, and keeps its data after an error', async () => {
  const requests = mockRequests<string>()
  const { store, load, change } = createLoader(requests.ask)
  void load()
  await requests.fail(0)
  expect(store.getState().status).toBe('failed')

  void load()
  expect(store.getState().status).toBe('loading')
  void load()
  await requests.answer(2, 'new')
  // Request 1 is no longer the latest, so its response is dropped although it arrives last.
  await requests.answer(1, 'old')
  change((answer) => `${answer}!`)
  void load()
  await requests.fail(3)
  expect(store.getState()).toEqual({ status: 'ready', answer: 'new!' })
})

test('a late response does not undo a change by the user', async () => {
  const requests = mockRequests<string>()
  const { store, load, change } = createLoader(requests.ask)
  void load()
  await requests.answer(0, 'not followed')
  void load()
  // The change also outdates the running request, whose response was made without it.
  change(() => 'followed')
  await requests.answer(1, 'not followed')
  expect(store.getState()).toEqual({ status: 'ready', answer: 'followed' })
})

test('a screen restores its cached data, unless it was invalidated or the user signed out', async () => {
  const requests = mockRequests<string>()
  const openScreen = () => {
    const asking = sharedLoader<string>('profile ann')
    asking.ask = requests.ask
    void asking.loader.load()
    return () => asking.loader.store.getState()
  }
  expect(openScreen()().status).toBe('loading')
  await requests.answer(0, 'Ann')
  const getState = openScreen()
  expect(getState()).toEqual({ status: 'ready', answer: 'Ann' })
  // Cached data survives an error such as "offline", but not one that says the data is gone.
  await requests.fail(1, new ApiError('no such user', 404))
  expect(getState().status).toBe('failed')

  // The failed loader isn't reused, so this visit starts with a new one and sends request 2.
  openScreen()
  await requests.answer(2, 'Ann')
  notifySessionChange()
  expect(openScreen()().status).toBe('loading')
})

test('a list loads each page once, and a refresh discards a late page', async () => {
  const requests = mockRequests<Page<string, number>>()
  const { store, refresh, loadMore } = createPager(requests.ask, (item) => item)
  void refresh()
  await requests.fail(0)
  expect(store.getState()).toEqual({ items: [], hasMore: false, status: 'failed' })

  void refresh()
  await requests.answer(1, { items: ['c', 'b'], next: 2 })
  void loadMore()
  void loadMore() // the list calls it at every scroll event
  // Two requests for the refreshes and one for the next page: the second `loadMore` sent nothing
  // while the first was running.
  expect(requests.count()).toBe(3)
  await requests.fail(2)
  expect(store.getState()).toEqual({ items: ['c', 'b'], hasMore: true, status: 'moreFailed' })

  void loadMore()
  // "b" is on both pages but is listed once, because the pager recognises items by their key.
  await requests.answer(3, { items: ['b', 'a'], next: 3 })
  expect(store.getState()).toEqual({ items: ['c', 'b', 'a'], hasMore: true, status: 'ready' })

  void loadMore()
  void refresh()
  // The refresh is request 5 and is answered first. Page 4 belongs to the old list and must not be
  // appended.
  await requests.answer(5, { items: ['d'] })
  await requests.answer(4, { items: ['z'], next: 4 })
  expect(store.getState()).toEqual({ items: ['d'], hasMore: false, status: 'ready' })
})
