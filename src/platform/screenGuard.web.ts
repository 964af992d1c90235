import { create } from 'zustand'
import type { ScreenGuard, UseBareSecret } from './screenGuard.types'

// No page can keep the browser from taking pictures; it can only cover what must not be seen.
const useHolders = create<{ count: number }>()(() => ({ count: 0 }))
const add = (more: number) => useHolders.setState(({ count }) => ({ count: count + more }))

export const screenGuard: ScreenGuard = {
  async enable() {
    add(1)
  },
  disable: () => add(-1),
}

export const useBareSecret: UseBareSecret = () => useHolders(({ count }) => count > 0)
