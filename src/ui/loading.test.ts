import { expect, test } from 'vitest'
import { createLoader } from './loader'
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
    async fail(request: number) {
      waiting[request]?.fail(new Error('no line'))
      await new Promise(setImmediate)
    },
    count: () => waiting.length,
  }
}

test('a question: the newest answer counts, and a failure never hides what is known', async () => {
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

test('a list: pages follow each other once, and a refresh wins over a page that comes late', async () => {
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
