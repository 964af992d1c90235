import { useEffect, useRef, useState } from 'react'

type Given<Answer> = { question: string; answer: Answer | null; failed: boolean }

/**
 * Asks the service whenever the question changes; null asks nothing. A failure counts as no answer,
 * and answers to earlier questions that come late are dropped.
 */
export function useAnswer<Answer>(question: string | null, ask: () => Promise<Answer>) {
  const [last, setLast] = useState<Given<Answer> | null>(null)
  const [retries, setRetries] = useState(0)
  const latestAsk = useRef(ask)
  latestAsk.current = ask

  useEffect(() => {
    if (question === null) return
    let wanted = true
    const settle = (answer: Answer | null, failed: boolean) => {
      if (wanted) setLast({ question, answer, failed })
    }
    latestAsk.current().then(
      (answer) => settle(answer, false),
      () => settle(null, true),
    )
    return () => {
      wanted = false
    }
  }, [question, retries])

  const settled = question === null || last?.question === question
  return {
    answer: question !== null && settled ? (last?.answer ?? null) : null,
    settled,
    failed: question !== null && settled && !!last?.failed,
    retry() {
      setLast(null)
      setRetries((count) => count + 1)
    },
    /** What was answered last, be it to an earlier question. */
    last: last?.answer ?? null,
  }
}
