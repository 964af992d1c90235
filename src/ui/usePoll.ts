import { useEffect, useRef } from 'react'
import { AppState } from 'react-native'

const AFTER_FAILURE_MS = 3000

/**
 * Asks at once and then again and again while there is a subject, and afresh when it changes. A
 * failure changes nothing but that the next try comes soon. What arrives after the subject changed
 * is dropped, and a slow answer is waited for, so that an older one never comes last. A hidden app
 * asks nothing.
 */
export function usePoll<Answer>(
  subject: string | null,
  everyMs: number,
  ask: () => Promise<Answer>,
  take: (answer: Answer) => void,
) {
  const latest = useRef({ ask, take })
  latest.current = { ask, take }

  useEffect(() => {
    if (subject === null) return
    let wanted = true
    let asking = false
    let timer: ReturnType<typeof setTimeout> | undefined
    async function run() {
      clearTimeout(timer)
      if (asking || AppState.currentState === 'background') return
      asking = true
      let pause = everyMs
      try {
        const answer = await latest.current.ask()
        if (wanted) latest.current.take(answer)
      } catch {
        pause = Math.min(everyMs, AFTER_FAILURE_MS) // the last good state stays
      }
      asking = false
      if (wanted) timer = setTimeout(run, pause)
    }
    void run()
    const returns = AppState.addEventListener('change', (state) => {
      if (state === 'active') void run()
    })
    return () => {
      wanted = false
      clearTimeout(timer)
      returns.remove()
    }
  }, [subject, everyMs])
}
