const MAX_REPEATS = 2
/** No finger is that quick: whatever a refusal is followed by so soon, nobody asked for. */
const REPEAT_WINDOW_MS = 2000
const IGNORE_MS = 60_000
/** Whoever taps a button of an ignored page in vain reads why, but no page keeps that on the screen. */
const NOTICE_INTERVAL_MS = 10_000

export type RequestThrottle = ReturnType<typeof createRequestThrottle>

/**
 * A page that asks again at every refusal would keep the user from everything else, at ever new
 * addresses, too. After it did so twice in a row its tab is heard no more, until the user loads a page or a
 * minute has passed.
 */
export function createRequestThrottle(onIgnored: () => void) {
  /** The last refusal of each tab, and how many before it were followed by another request at once. */
  const refused = new Map<string, { at: number; repeats: number; isRepeated: boolean }>()
  let answered: unknown
  let toldAt = 0

  /** What the user answered. */
  function heard(tab: string, agreed: boolean) {
    const last = refused.get(tab)
    refused.delete(tab)
    if (agreed) return
    const repeats = last?.isRepeated ? last.repeats + 1 : 0
    refused.set(tab, { at: Date.now(), repeats, isRepeated: false })
  }

  return {
    /** Whether what a tab asks for is passed over. */
    isOver(tab: string): boolean {
      const last = refused.get(tab)
      if (!last) return false
      const since = Date.now() - last.at
      last.isRepeated ||= since < REPEAT_WINDOW_MS
      const isIgnored = last.repeats >= MAX_REPEATS && since < IGNORE_MS
      if (isIgnored && Date.now() - toldAt > NOTICE_INTERVAL_MS) {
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
