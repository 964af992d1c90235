import { useEffect, useEffectEvent, useState } from 'react'

export type Load<Answer> =
  { status: 'loading' } | { status: 'failed'; error: unknown } | { status: 'ready'; answer: Answer }

/**
 * Asks the service whenever the question changes. Answers to earlier questions that come late are
 * dropped.
 */
export function useLoad<Answer>(question: string, ask: () => Promise<Answer>) {
  const [attempt, setAttempt] = useState(0)
  const [last, setLast] = useState<{ of: string; load: Load<Answer> }>()
  const of = `${attempt} ${question}`
  const askNow = useEffectEvent(ask)

  useEffect(() => {
    let isWanted = true
    const settle = (load: Load<Answer>) => {
      if (isWanted) setLast({ of, load })
    }
    askNow().then(
      (answer) => settle({ status: 'ready', answer }),
      (error) => settle({ status: 'failed', error }),
    )
    return () => {
      isWanted = false
    }
  }, [of])

  const load: Load<Answer> = last?.of === of ? last.load : { status: 'loading' }
  return {
    load,
    retry: () => setAttempt(attempt + 1),
    /** Changes what was answered; without effect once another question has taken its place. */
    change: (update: (answer: Answer) => Answer) =>
      setLast((now) =>
        now?.of === of && now.load.status === 'ready'
          ? { of, load: { status: 'ready', answer: update(now.load.answer) } }
          : now,
      ),
  }
}
