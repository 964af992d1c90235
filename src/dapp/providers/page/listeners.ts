export type Listener = (data?: unknown) => void

/** The listeners of one wallet. One that fails does not keep the others from hearing. */
export function createListeners() {
  let all: { event: string; listener: Listener }[] = []
  return {
    add(event: string, listener: Listener) {
      all.push({ event, listener })
    },
    remove(event: string, listener: Listener) {
      all = all.filter((one) => one.event !== event || one.listener !== listener)
    },
    clear() {
      all = []
    },
    emit(event: string, data: unknown) {
      for (const one of all) {
        if (one.event !== event) continue
        try {
          one.listener(data)
        } catch {
          // The page's own fault; its console is not ours to fill.
        }
      }
    },
  }
}
