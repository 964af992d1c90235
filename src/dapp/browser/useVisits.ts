/*
 * Keeps the recent addresses in state and in storage: a visit is reported with its source and
 * stored, and the list that results replaces the state.
 */
import { useEffect, useRef, useState } from 'react'
import { Usage } from '../../api/account'
import { dappHost } from '../catalogue'
import { clearHistory, loadHistory, pushHistory } from './history'

type Source = 'manual' | 'recent' | 'deeplink'

/** The addresses opened last. `openedUrl` is the one that the browser was opened with. */
export function useVisits(openedUrl: string | undefined, chain: string) {
  const [history, setHistory] = useState<readonly string[]>([])

  function visit(url: string, source: Source) {
    void Usage.dappOpen({ dappHost: dappHost(url), url, chain, source })
    void pushHistory(url).then(setHistory)
  }
  // Holds the `visit` of the first render, so that the effect doesn't depend on a function that is
  // new in each render. It reports the chain of that render.
  const visitFirst = useRef(visit)

  useEffect(() => {
    const url = openedUrl?.trim() ?? ''
    // A visit returns the updated list, so the stored one is only loaded without a web address.
    if (/^https?:\/\//i.test(url)) visitFirst.current(url, 'deeplink')
    else void loadHistory().then(setHistory)
  }, [openedUrl])

  return {
    history,
    visit,
    clear() {
      setHistory([])
      void clearHistory()
    },
  }
}
