import { useIsFocused } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { clearHistory, loadHistory } from '../browser/history'

/** Addresses opened in the browser, newest first, read anew whenever the screen shows. */
export function useRecentVisits() {
  const isShowing = useIsFocused()
  const [visits, setVisits] = useState<string[]>([])
  const reload = () => void loadHistory().then(setVisits)

  useEffect(() => {
    if (!isShowing) return
    let left = false
    void loadHistory().then((urls) => {
      if (!left) setVisits(urls)
    })
    return () => {
      left = true
    }
  }, [isShowing])

  async function clear() {
    await clearHistory()
    setVisits([])
  }

  return { visits, reload, clear }
}
