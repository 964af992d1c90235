import type { TabMemory } from './tabMemory.types'

export const tabMemory: TabMemory = {
  read: (name) => sessionStorage.getItem(name),
  write(name, text) {
    if (text === null) sessionStorage.removeItem(name)
    else sessionStorage.setItem(name, text)
  },
}
