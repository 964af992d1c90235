const MOST_REFUSALS = 2
const QUIET_MS = 60_000
/** Whoever taps a button of an ignored page in vain reads why, but no page keeps that on the screen. */
const TOLD_AGAIN_MS = 10_000

export type Patience = ReturnType<typeof createPatience>

/**
 * A page that asks again at every refusal would keep the user from everything else, at ever new
 * addresses, too. After two refusals in a row its tab is heard no more, until the user loads a page or a
 * minute has passed.
 */
export function createPatience(onIgnored: () => void) {
  const refused = new Map<string, { times: number; at: number }>()
  let answered: unknown
  let toldAt = 0

  /** What the user answered. */
  function heard(tab: string, agreed: boolean) {
    if (agreed) {
      refused.delete(tab)
      return
    }
    const { times = 0, at = 0 } = refused.get(tab) ?? {}
    const earlier = Date.now() - at < QUIET_MS ? times : 0
    refused.set(tab, { times: earlier + 1, at: Date.now() })
  }

  return {
    isOver(tab: string): boolean {
      const { times = 0, at = 0 } = refused.get(tab) ?? {}
      const isIgnored = times >= MOST_REFUSALS && Date.now() - at < QUIET_MS
      if (isIgnored && Date.now() - toldAt > TOLD_AGAIN_MS) {
        toldAt = Date.now()
        onIgnored()
      }
      return isIgnored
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
