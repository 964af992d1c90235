import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useEffect, useMemo, useRef } from 'react'
import { useStore } from 'zustand'
import { useSessionVersion } from '../api/sessionGuard'
import { sharedLoader } from './loader'

export { answerOf, type Load } from './loader'

/**
 * Loads data, and reloads it if `key` or the session changes. The key contains all parameters of
 * the request, or is null to wait. With `screen`, the screen first shows its cached data. Leave it
 * out where a payment depends on the data: an old price or fee is worse than waiting.
 */
export function useLoad<Answer>(key: string | null, ask: () => Promise<Answer>, screen?: string) {
  'use no memo' // the React compiler would drop `session`, which keeps users' data apart
  const session = useSessionVersion()
  const isEnabled = key !== null
  // Each key has its own loader, so a late response to an earlier request is ignored.
  const shared = useMemo(
    () => sharedLoader<Answer>(screen && isEnabled ? `${screen} ${key}` : null),
    [session, key, screen],
  )
  shared.ask = ask
  const { loader } = shared
  useEffect(() => {
    if (isEnabled) void loader.load()
  }, [loader, isEnabled])

  // An action that signs the user in first, and then calls `retry`, needs the loader of the new
  // session.
  const latest = useRef(loader)
  latest.current = loader
  const retry = useCallback(() => latest.current.load(), [])
  return { load: useStore(loader.store), retry, change: loader.change }
}

/** Like `useLoad`, but also reloads when the screen gets the focus again. */
export function useFreshLoad<Answer>(
  key: string | null,
  ask: () => Promise<Answer>,
  screen?: string,
) {
  const loaded = useLoad(key, ask, screen)
  const { retry } = loaded
  const hadFocus = useRef(false)
  useFocusEffect(
    useCallback(() => {
      if (hadFocus.current) void retry()
      hadFocus.current = true
    }, [retry]),
  )
  return loaded
}
