import { useEffect, useRef } from 'react'

/** Calls `reload` whenever the version changes, but not on mount. */
export function useReloadOnChange(version: unknown, reload: () => unknown) {
  const lastVersion = useRef(version)
  useEffect(() => {
    if (version !== lastVersion.current) void reload()
    lastVersion.current = version
  }, [version, reload])
}
