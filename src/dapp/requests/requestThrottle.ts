const MAX_REPEATS = 2
/** A request that follows a rejection so quickly wasn't triggered by the user. */
const REPEAT_WINDOW_MS = 2000
const IGNORE_MS = 60_000
/** Minimum time between two notices about an ignored site. */
const NOTICE_INTERVAL_MS = 10_000

export type RequestThrottle = ReturnType<typeof createRequestThrottle>

/**
 * Stops request spam: ignores a site that repeats its request after each rejection, also with changing hosts. After two
 * repetitions in a row, its tab is ignored for a minute or until the user loads a page.
 */
export function createRequestThrottle(onIgnored: () => void) {
  /** The last rejection of each tab, and the number of immediate repetitions before it. */
  const refused = new Map<string, { at: number; repeats: number; isRepeated: boolean }>()
  let answered: unknown
  let notifiedAt = 0

  /** Called with the user's answer. */
  function recordAnswer(tab: string, agreed: boolean) {
    const last = refused.get(tab)
    refused.delete(tab)
    if (agreed) return
    const repeats = last?.isRepeated ? last.repeats + 1 : 0
    refused.set(tab, { at: Date.now(), repeats, isRepeated: false })
  }

  return {
    /** Whether the requests of a tab are ignored. */
    isIgnored(tab: string): boolean {
      const last = refused.get(tab)
      if (!last) return false
      const since = Date.now() - last.at
      last.isRepeated ||= since < REPEAT_WINDOW_MS
      const isIgnored = last.repeats >= MAX_REPEATS && since < IGNORE_MS
      if (isIgnored && Date.now() - notifiedAt > NOTICE_INTERVAL_MS) {
        notifiedAt = Date.now()
        onIgnored()
      }
      return isIgnored
    },
    recordAnswer,
    /** Forwards the answer of a sheet once. A second tap before the sheet closes doesn't count. */
    once: (tab: string, answer: (agreed: boolean) => void) => (agreed: boolean) => {
      if (answered === answer) return
      answered = answer
      recordAnswer(tab, agreed)
      answer(agreed)
    },
    reset: () => refused.clear(),
  }
}
