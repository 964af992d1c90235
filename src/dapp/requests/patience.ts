const MOST_REFUSALS = 2
const QUIET_MS = 60_000

/**
 * A page that asks again at every refusal would keep the user from everything else. After two in a
 * row it is not shown any more, until the user loads it again or a minute has passed.
 */
export function createPatience(onSilenced: () => void) {
  const refused = new Map<string, { times: number; at: number }>()
  let answered: unknown

  /** What the user answered. */
  function heard(host: string, agreed: boolean) {
    if (agreed) return refused.delete(host)
    const { times = 0, at = 0 } = refused.get(host) ?? {}
    const earlier = Date.now() - at < QUIET_MS ? times : 0
    refused.set(host, { times: earlier + 1, at: Date.now() })
    if (earlier + 1 === MOST_REFUSALS) onSilenced()
    return undefined
  }

  return {
    isOver(host: string): boolean {
      const { times = 0, at = 0 } = refused.get(host) ?? {}
      return times >= MOST_REFUSALS && Date.now() - at < QUIET_MS
    },
    heard,
    /** Passes on what a sheet was answered. A second tap before it is gone is no second refusal. */
    once: (host: string, answer: (agreed: boolean) => void) => (agreed: boolean) => {
      if (answered === answer) return
      answered = answer
      heard(host, agreed)
      answer(agreed)
    },
    restore: () => refused.clear(),
  }
}
