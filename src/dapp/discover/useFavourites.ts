import { useEffect, useRef, useState } from 'react'
import { readCache, writeCache } from '../../platform/cache'

const KEY = 'vx_dapp_favs'

async function stored(): Promise<readonly string[]> {
  const list = await readCache(KEY)
  return Array.isArray(list) ? list.map(String) : []
}

/** Ids of the starred DApps, in the order in which they were starred. */
export function useFavourites() {
  const [ids, setIds] = useState<readonly string[]>([])
  const latest = useRef<Promise<readonly string[]>>(undefined)

  useEffect(() => {
    latest.current = stored()
    void latest.current.then(setIds)
  }, [])

  /** A star that is tapped early waits for the list that it belongs to. */
  function toggle(id: string) {
    latest.current = (latest.current ?? stored()).then((known) => {
      const next = known.includes(id) ? known.filter((other) => other !== id) : [...known, id]
      setIds(next)
      void writeCache(KEY, next)
      return next
    })
  }

  return { ids, toggle }
}
