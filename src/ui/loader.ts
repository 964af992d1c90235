import { createStore } from 'zustand/vanilla'
import { isGone } from '../api/ApiError'
import { onSessionChange } from '../api/sessionGuard'

export type Load<Answer> =
  { status: 'loading' } | { status: 'failed'; error: unknown } | { status: 'ready'; answer: Answer }

/** The answer, once it is there. */
export const answerOf = <Answer>(load: Load<Answer>): Answer | undefined =>
  load.status === 'ready' ? load.answer : undefined

/** Holds the answer to one question. Another question takes another loader. */
export function createLoader<Answer>(ask: () => Promise<Answer>) {
  const store = createStore<Load<Answer>>(() => ({ status: 'loading' }))
  const show = (load: Load<Answer>) => store.setState(load, true)
  let asked = 0

  return {
    store,

    /** Asks, or asks again. What is known stays until there is a newer answer. */
    async load() {
      asked += 1
      const mine = asked
      if (store.getState().status === 'failed') show({ status: 'loading' })
      try {
        const answer = await ask()
        if (mine === asked) show({ status: 'ready', answer })
      } catch (error) {
        const isKnown = store.getState().status === 'ready'
        if (mine === asked && (!isKnown || isGone(error))) show({ status: 'failed', error })
      }
    },

    /** Changes what was answered. */
    change(update: (answer: Answer) => Answer) {
      const load = store.getState()
      if (load.status !== 'ready') return
      asked += 1 // an answer under way does not know of it
      show({ status: 'ready', answer: update(load.answer) })
    },
  }
}

type Loader<Answer> = ReturnType<typeof createLoader<Answer>>
type Asking<Answer> = { ask: () => Promise<Answer>; loader: Loader<Answer> }

const MAX_KEPT = 100
const kept = new Map<string, Asking<unknown>>()
onSessionChange(() => kept.clear())

/** What a screen showed last is no longer true: it begins with the question again. */
export function invalidate(screen: string) {
  for (const name of kept.keys()) if (name.startsWith(`${screen} `)) kept.delete(name)
}

/**
 * A loader whose `ask` is set with every drawing. Under a name it is found again, with what it knows,
 * until somebody signs in or out.
 */
export function sharedLoader<Answer>(name: string | null): Asking<Answer> {
  const known = name !== null && kept.get(name)
  // One name belongs to one kind of answer.
  if (known && known.loader.store.getState().status === 'ready') return known as Asking<Answer>

  const asking: Asking<Answer> = {
    ask: () => Promise.reject(new Error('nobody asks')),
    loader: createLoader(async () => asking.ask()),
  }
  if (name !== null) {
    kept.set(name, asking as Asking<unknown>)
    const [oldest] = kept.keys()
    if (kept.size > MAX_KEPT && oldest) kept.delete(oldest)
  }
  return asking
}
