/**
 * Stores texts until the browser tab is closed, so they survive a reload. Phones don't need it: there it
 * stores nothing.
 */
export const tabStorage = {
  read(name: string): string | null {
    try {
      return sessionStorage.getItem(name)
    } catch {
      return null
    }
  },
  /** Null deletes the item. */
  write(name: string, text: string | null) {
    try {
      if (text === null) sessionStorage.removeItem(name)
      else sessionStorage.setItem(name, text)
    } catch {
      // The storage is full or blocked: the text is lost at the next reload.
    }
  },
}
