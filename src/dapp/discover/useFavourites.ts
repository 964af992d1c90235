import AsyncStorage from '@react-native-async-storage/async-storage'
import { useEffect, useRef, useState } from 'react'

const KEY = 'vx_dapp_favs'

async function stored(): Promise<readonly string[]> {
  try {
    const list: unknown = JSON.parse((await AsyncStorage.getItem(KEY)) ?? '[]')
    return Array.isArray(list) ? list.map(String) : []
  } catch {
    return [] // the next star writes a good one
  }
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
      AsyncStorage.setItem(KEY, JSON.stringify(next)).catch(() => {}) // kept until the app closes
      return next
    })
  }

  return { ids, toggle }
}
