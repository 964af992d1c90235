import { useEffect, useRef } from 'react'

/** Calls `reload` whenever the version changes, but not on mount. */
export function useReloadOnChange(version: unknown, reload: () => unknown) {
  const known = useRef(version)
  useEffect(() => {
    if (version !== known.current) void reload()
    known.current = version
  }, [version, reload])
}
