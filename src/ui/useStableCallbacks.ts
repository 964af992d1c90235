import { useInsertionEffect, useRef, useState } from 'react'

// biome-ignore lint/suspicious/noExplicitAny: any set of functions
type Functions = Record<string, (...args: any[]) => unknown>

/**
 * The same functions for as long as the component lives, which do what the newest would do. Rows
 * of a long list need not be drawn anew because a function was made anew.
 */
export function useStableCallbacks<T extends Functions>(functions: T): T {
  const newest = useRef(functions)
  useInsertionEffect(() => {
    newest.current = functions
  })
  const [steady] = useState(() =>
    Object.fromEntries(
      Object.keys(functions).map((name) => [
        name,
        (...args: unknown[]) => newest.current[name]?.(...args),
      ]),
    ),
  )
  return steady as T
}
