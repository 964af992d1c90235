import { expect, test } from 'vitest'
import { ApiError } from '../api/ApiError'
import { notifySessionChange } from '../api/sessionGuard'
import { createLoader, sharedLoader } from './loader'
import { createPager, type Page } from './pager'

/** Requests that a test answers when, and in which order, it likes. */
function service<Answer>() {
  const waiting: { settle: (answer: Answer) => void; fail: (error: Error) => void }[] = []
  return {
    ask: () =>
      new Promise<Answer>((settle, fail) => {
        waiting.push({ settle, fail })
      }),
    async answer(request: number, answer: Answer) {
      waiting[request]?.settle(answer)
      await new Promise(setImmediate)
    },
    async fail(request: number, error = new Error('no line')) {
      waiting[request]?.fail(error)
      await new Promise(setImmediate)
    },
    count: () => waiting.length,
  }
}

test('a loader uses the response to its latest request, and keeps its data after an error', async () => {
  const asked = service<string>()
  const { store, load, change } = createLoader(asked.ask)
  void load()
  await asked.fail(0)
  expect(store.getState().status).toBe('failed')

  void load()
  expect(store.getState().status).toBe('loading')
  void load()
  await asked.answer(2, 'new')
  await asked.answer(1, 'old')
  change((answer) => `${answer}!`)
  void load()
  await asked.fail(3)
  expect(store.getState()).toEqual({ status: 'ready', answer: 'new!' })
})

test('a late response does not undo a change by the user', async () => {
  const asked = service<string>()
  const { store, load, change } = createLoader(asked.ask)
  void load()
  await asked.answer(0, 'not followed')
  void load()
  change(() => 'followed')
  await asked.answer(1, 'not followed')
  expect(store.getState()).toEqual({ status: 'ready', answer: 'followed' })
})

test('a screen restores its cached data, unless it was invalidated or the user signed out', async () => {
  const asked = service<string>()
  const open = () => {
    const asking = sharedLoader<string>('profile ann')
    asking.ask = asked.ask
    void asking.loader.load()
    return () => asking.loader.store.getState()
  }
  expect(open()().status).toBe('loading')
  await asked.answer(0, 'Ann')
  const again = open()
  expect(again()).toEqual({ status: 'ready', answer: 'Ann' })
  await asked.fail(1, new ApiError('no such user', 404))
  expect(again().status).toBe('failed')

  open()
  await asked.answer(2, 'Ann')
  notifySessionChange()
  expect(open()().status).toBe('loading')
})

test('a list loads each page once, and a refresh discards a late page', async () => {
  const asked = service<Page<string, number>>()
  const { store, refresh, loadMore } = createPager(asked.ask, (item) => item)
  void refresh()
  await asked.fail(0)
  expect(store.getState()).toEqual({ items: [], hasMore: false, status: 'failed' })

  void refresh()
  await asked.answer(1, { items: ['c', 'b'], next: 2 })
  void loadMore()
  void loadMore() // the list asks at every step of a scroll
  expect(asked.count()).toBe(3)
  await asked.fail(2)
  expect(store.getState()).toEqual({ items: ['c', 'b'], hasMore: true, status: 'moreFailed' })

  void loadMore()
  await asked.answer(3, { items: ['b', 'a'], next: 3 })
  expect(store.getState()).toEqual({ items: ['c', 'b', 'a'], hasMore: true, status: 'ready' })

  void loadMore()
  void refresh()
  await asked.answer(5, { items: ['d'] })
  await asked.answer(4, { items: ['z'], next: 4 })
  expect(store.getState()).toEqual({ items: ['d'], hasMore: false, status: 'ready' })
})
