import { createStore } from 'zustand/vanilla'
import { isGone } from '../api/ApiError'
import { onSessionChange } from '../api/sessionGuard'

export type Load<Answer> =
  { status: 'loading' } | { status: 'failed'; error: unknown } | { status: 'ready'; answer: Answer }

/** Returns the data, or undefined until it has loaded. */
export const answerOf = <Answer>(load: Load<Answer>): Answer | undefined =>
  load.status === 'ready' ? load.answer : undefined

/** Stores the response to one request. Other parameters need another loader. */
export function createLoader<Answer>(ask: () => Promise<Answer>) {
  const store = createStore<Load<Answer>>(() => ({ status: 'loading' }))
  const show = (load: Load<Answer>) => store.setState(load, true)
  let latestRequest = 0

  return {
    store,

    /** Loads or reloads. The previous data stays until there is newer data. */
    async load() {
      latestRequest += 1
      const request = latestRequest
      if (store.getState().status === 'failed') show({ status: 'loading' })
      try {
        const answer = await ask()
        if (request === latestRequest) show({ status: 'ready', answer })
      } catch (error) {
        const hasData = store.getState().status === 'ready'
        if (request === latestRequest && (!hasData || isGone(error)))
          show({ status: 'failed', error })
      }
    },

    /** Changes the loaded data. */
    change(update: (answer: Answer) => Answer) {
      const load = store.getState()
      if (load.status !== 'ready') return
      latestRequest += 1 // discards a running request, whose response lacks this change
      show({ status: 'ready', answer: update(load.answer) })
    },
  }
}

type Loader<Answer> = ReturnType<typeof createLoader<Answer>>
type SharedLoader<Answer> = { ask: () => Promise<Answer>; loader: Loader<Answer> }

const MAX_CACHED = 100
const cache = new Map<string, SharedLoader<unknown>>()
onSessionChange(() => cache.clear())

/** Cache invalidation: removes a screen's cached data, so that it shows the loading state at its next visit. */
export function invalidate(screen: string) {
  for (const key of cache.keys()) if (key.startsWith(`${screen} `)) cache.delete(key)
}

/**
 * Returns a loader whose `ask` the caller replaces at each render. With a name, its data is cached
 * until the session changes.
 */
export function sharedLoader<Answer>(key: string | null): SharedLoader<Answer> {
  const cached = key !== null && cache.get(key)
  // The caller uses a name for only one type of data.
  if (cached && cached.loader.store.getState().status === 'ready')
    return cached as SharedLoader<Answer>

  const shared: SharedLoader<Answer> = {
    ask: () => Promise.reject(new Error('Expected the caller to set `ask`')),
    loader: createLoader(async () => shared.ask()),
  }
  if (key !== null) {
    cache.set(key, shared as SharedLoader<unknown>)
    const [oldest] = cache.keys()
    if (cache.size > MAX_CACHED && oldest) cache.delete(oldest)
  }
  return shared
}
