/**
 * Remembers a text for as long as the app's window is there, even if it is loaded anew. A phone has no such
 * memory, and needs none.
 */
export const tabStorage = {
  read(name: string): string | null {
    try {
      return sessionStorage.getItem(name)
    } catch {
      return null
    }
  },
  /** Null forgets it. */
  write(name: string, text: string | null) {
    try {
      if (text === null) sessionStorage.removeItem(name)
      else sessionStorage.setItem(name, text)
    } catch {
      // Full, or not allowed: the window forgets it when it is loaded anew.
    }
  },
}
