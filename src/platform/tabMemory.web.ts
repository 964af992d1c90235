import type { TabMemory } from './tabMemory.types'

export const tabMemory: TabMemory = {
  read(name) {
    try {
      return sessionStorage.getItem(name)
    } catch {
      return null
    }
  },
  write(name, text) {
    try {
      if (text === null) sessionStorage.removeItem(name)
      else sessionStorage.setItem(name, text)
    } catch {
      // Full, or not allowed: the window forgets it when it is loaded anew.
    }
  },
}
