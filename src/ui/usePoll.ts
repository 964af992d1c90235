import { useEffect, useRef } from 'react'
import { AppState } from 'react-native'

const RETRY_MS = 3000

/**
 * Polling while `subject` is not null. Restarts if it changes. The next request starts after the
 * previous one has finished, and sooner after an error. Late responses to an earlier subject are
 * dropped. Pauses while the app is hidden.
 */
export function usePoll<Answer>(
  subject: string | null,
  intervalMs: number,
  ask: () => Promise<Answer>,
  onData: (answer: Answer) => void,
) {
  const latest = useRef({ ask, onData })
  latest.current = { ask, onData }

  useEffect(() => {
    if (subject === null) return
    let isActive = true
    let isLoading = false
    let timer: ReturnType<typeof setTimeout> | undefined
    async function run() {
      clearTimeout(timer)
      if (isLoading || AppState.currentState === 'background') return
      isLoading = true
      let delayMs = intervalMs
      try {
        const answer = await latest.current.ask()
        if (isActive) latest.current.onData(answer)
      } catch {
        delayMs = Math.min(intervalMs, RETRY_MS) // keeps the last data
      }
      isLoading = false
      if (isActive) timer = setTimeout(run, delayMs)
    }
    void run()
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active') void run()
    })
    return () => {
      isActive = false
      clearTimeout(timer)
      subscription.remove()
    }
  }, [subject, intervalMs])
}
