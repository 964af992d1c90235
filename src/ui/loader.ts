import { createStore } from 'zustand/vanilla'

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
        if (mine === asked && !isKnown) show({ status: 'failed', error })
      }
    },

    /** Changes what was answered. */
    change(update: (answer: Answer) => Answer) {
      const load = store.getState()
      if (load.status === 'ready') show({ status: 'ready', answer: update(load.answer) })
    },
  }
}
