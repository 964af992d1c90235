import { type ReactNode, useDeferredValue } from 'react'

/** The least of a screen comes right after the rest, which is there sooner. */
export function NextFrame({ children }: { children: ReactNode }) {
  return useDeferredValue(true, false) && children
}
