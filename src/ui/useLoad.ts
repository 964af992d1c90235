import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useEffect, useMemo, useRef } from 'react'
import { useStore } from 'zustand'
import { useSessionVersion } from '../api/sessionGuard'
import { sharedLoader } from './loader'

export { answerOf, type Load } from './loader'

/**
 * Asks the service whenever the question changes or somebody signs in or out; null asks nothing yet.
 * The question names all that the answer depends on: the wallet, the network, the words typed.
 *
 * A screen with a name shows at once what it showed last, and then what is new. Leave the name out
 * where money depends on the answer: an old price or fee is worse than waiting.
 */
export function useLoad<Answer>(
  question: string | null,
  ask: () => Promise<Answer>,
  screen?: string,
) {
  'use no memo' // for the compiler `turn` changes nothing, but with it nobody sees what others asked
  const turn = useSessionVersion()
  const isAsked = question !== null
  // Each question has a loader of its own, so a late answer to an earlier one reaches nobody.
  const asking = useMemo(
    () => sharedLoader<Answer>(screen && isAsked ? `${screen} ${question}` : null),
    [turn, question, screen],
  )
  asking.ask = ask
  const { loader } = asking
  useEffect(() => {
    if (isAsked) void loader.load()
  }, [loader, isAsked])

  // Who signs in to do something, and then asks again, means what shows by then.
  const latest = useRef(loader)
  latest.current = loader
  const retry = useCallback(() => latest.current.load(), [])
  return { load: useStore(loader.store), retry, change: loader.change }
}

/** `useLoad` that also asks again whenever the screen comes back to the front. */
export function useFreshLoad<Answer>(
  question: string | null,
  ask: () => Promise<Answer>,
  screen?: string,
) {
  const loaded = useLoad(question, ask, screen)
  const { retry } = loaded
  const wasShown = useRef(false)
  useFocusEffect(
    useCallback(() => {
      if (wasShown.current) void retry()
      wasShown.current = true
    }, [retry]),
  )
  return loaded
}
