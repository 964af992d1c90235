import AsyncStorage from '@react-native-async-storage/async-storage'
import { useEffect, useState } from 'react'

const KEY = 'vx_dapp_favs'

/** Ids of the starred DApps, in the order in which they were starred. */
export function useFavourites() {
  const [ids, setIds] = useState<readonly string[]>([])

  useEffect(() => {
    const restore = async () => {
      const stored: unknown = JSON.parse((await AsyncStorage.getItem(KEY)) ?? '[]')
      if (Array.isArray(stored)) setIds(stored.map(String))
    }
    restore().catch(() => {}) // an unreadable list counts as none
  }, [])

  function toggle(id: string) {
    const next = ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]
    setIds(next)
    AsyncStorage.setItem(KEY, JSON.stringify(next)).catch(() => {}) // kept until the app closes
  }

  return { ids, toggle }
}
