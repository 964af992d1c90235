const MOST_REFUSALS = 2
const QUIET_MS = 60_000

/**
 * A page that asks again at every refusal would keep the user from everything else, at ever new
 * addresses, too. After two refusals in a row its tab is heard no more, until the user loads a page or a
 * minute has passed.
 */
export function createPatience(onSilenced: () => void) {
  const refused = new Map<string, { times: number; at: number }>()
  let answered: unknown

  /** What the user answered. */
  function heard(tab: string, agreed: boolean) {
    if (agreed) return refused.delete(tab)
    const { times = 0, at = 0 } = refused.get(tab) ?? {}
    const earlier = Date.now() - at < QUIET_MS ? times : 0
    refused.set(tab, { times: earlier + 1, at: Date.now() })
    if (earlier + 1 === MOST_REFUSALS) onSilenced()
    return undefined
  }

  return {
    isOver(tab: string): boolean {
      const { times = 0, at = 0 } = refused.get(tab) ?? {}
      return times >= MOST_REFUSALS && Date.now() - at < QUIET_MS
    },
    heard,
    /** Passes on what a sheet was answered. A second tap before it is gone is no second refusal. */
    once: (tab: string, answer: (agreed: boolean) => void) => (agreed: boolean) => {
      if (answered === answer) return
      answered = answer
      heard(tab, agreed)
      answer(agreed)
    },
    restore: () => refused.clear(),
  }
}
