export type Listener = (data?: unknown) => void

/** Manages event listeners. An exception in one doesn't affect the others. */
export function createListeners() {
  let listeners: { event: string; listener: Listener }[] = []
  return {
    add(event: string, listener: Listener) {
      listeners.push({ event, listener })
    },
    remove(event: string, listener: Listener) {
      listeners = listeners.filter((entry) => entry.event !== event || entry.listener !== listener)
    },
    clear() {
      listeners = []
    },
    emit(event: string, data: unknown) {
      for (const entry of listeners) {
        if (entry.event !== event) continue
        try {
          entry.listener(data)
        } catch {
          // Ignored, because the error belongs to the page.
        }
      }
    },
  }
}
