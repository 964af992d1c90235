import { type ReactNode, useDeferredValue } from 'react'

/** The lowest part of a long screen: it comes right after the rest, which is there sooner. */
export function NextFrame({ children }: { children: ReactNode }) {
  return useDeferredValue(true, false) && children
}
