/*
 * Reads the token once after mounting. A failed read gives null, so it doesn't look like endless
 * loading.
 */
import { useEffect, useState } from 'react'
import { getToken } from '../../api/transport'

/** Undefined while loading, null for guests. */
export function useSessionToken(): string | null | undefined {
  const [token, setToken] = useState<string | null>()
  useEffect(() => {
    getToken().then(setToken, () => setToken(null))
  }, [])
  return token
}
