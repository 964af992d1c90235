import { useInsertionEffect, useRef, useState } from 'react'

// biome-ignore lint/suspicious/noExplicitAny: any set of functions
type Functions = Record<string, (...args: any[]) => unknown>

/**
 * Returns functions that never change, but always call the latest version. This keeps the rows of
 * long lists from rendering again.
 */
export function useStableCallbacks<T extends Functions>(functions: T): T {
  const latest = useRef(functions)
  useInsertionEffect(() => {
    latest.current = functions
  })
  const [stable] = useState(() =>
    Object.fromEntries(
      Object.keys(functions).map((name) => [
        name,
        (...args: unknown[]) => latest.current[name]?.(...args),
      ]),
    ),
  )
  return stable as T
}
