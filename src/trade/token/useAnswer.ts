import { useEffect, useRef, useState } from 'react'

type Given<Answer> = { question: string; answer: Answer | null }

/**
 * Asks the service whenever the question changes; null asks nothing. A failure counts as no answer,
 * and answers to earlier questions that come late are dropped.
 */
export function useAnswer<Answer>(question: string | null, ask: () => Promise<Answer>) {
  const [last, setLast] = useState<Given<Answer> | null>(null)
  const latestAsk = useRef(ask)
  latestAsk.current = ask

  useEffect(() => {
    if (question === null) return
    let wanted = true
    latestAsk
      .current()
      .catch(() => null)
      .then((answer) => {
        if (wanted) setLast({ question, answer })
      })
    return () => {
      wanted = false
    }
  }, [question])

  const settled = question === null || last?.question === question
  return {
    answer: question !== null && settled ? (last?.answer ?? null) : null,
    settled,
    /** What was answered last, be it to an earlier question. */
    last: last?.answer ?? null,
  }
}
