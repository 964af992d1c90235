import { useEffect, useRef } from 'react'

/**
 * Asks at once and then again and again while there is a subject, and afresh when it changes. A
 * failure changes nothing: the next answer comes soon. What arrives after the subject changed is
 * dropped, and a slow answer is waited for, so that an older one never comes last.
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
    async function run() {
      if (asking) return
      asking = true
      try {
        const answer = await latest.current.ask()
        if (wanted) latest.current.take(answer)
      } catch {
        // The last good state stays.
      }
      asking = false
    }
    void run()
    const timer = setInterval(run, everyMs)
    return () => {
      wanted = false
      clearInterval(timer)
    }
  }, [subject, everyMs])
}
