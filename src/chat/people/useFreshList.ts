import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useRef, useState } from 'react'

export type ListStatus = 'loading' | 'failed' | 'ready'
export type FreshList<Item> = ReturnType<typeof useFreshList<Item>>

/**
 * A list that is asked for anew whenever the screen comes to the front. What is shown stays until
 * the answer is there, and also when there is none. Declare `ask` at module level.
 */
export function useFreshList<Item>(ask: () => Promise<Item[]>) {
  const [items, setItems] = useState<Item[]>([])
  const [status, setStatus] = useState<ListStatus>('loading')
  const lastLoad = useRef(0)

  const reload = useCallback(async () => {
    lastLoad.current += 1
    const mine = lastLoad.current
    try {
      const fresh = await ask()
      if (mine !== lastLoad.current) return
      setItems(fresh)
      setStatus('ready')
    } catch {
      if (mine === lastLoad.current) setStatus('failed')
    }
  }, [ask])

  useFocusEffect(useCallback(() => void reload(), [reload]))

  function retry() {
    setStatus('loading')
    void reload()
  }

  return { items, status, reload, retry, change: setItems }
}
