import { useCallback, useEffect, useRef, useState } from 'react'
import { type GroupSummary, Im } from '../../../api/im'
import { groupQuery } from './groupQuery'

const TYPING_MS = 350
const NOTHING = { query: '', groups: [] }

/** The groups that a text finds, or the recommended ones without a text. */
export function useGroupSearch(text: string) {
  const [found, setFound] = useState<{ query: string; groups: GroupSummary[] }>(NOTHING)
  const [status, setStatus] = useState<'loading' | 'failed' | 'ready'>('loading')
  const lastSearch = useRef(0)

  const search = useCallback(async (typed: string) => {
    lastSearch.current += 1
    const mine = lastSearch.current
    const query = groupQuery(typed)
    try {
      const answer = await (query ? Im.searchGroups(query) : Im.recommendedGroups())
      // The answer to an earlier text may come late.
      if (mine !== lastSearch.current) return
      setFound({ query, groups: answer.groups ?? [] })
      setStatus('ready')
    } catch {
      if (mine !== lastSearch.current) return
      // What an earlier text has found is no answer to this one.
      setFound((now) => (now.query === query ? now : { query, groups: [] }))
      setStatus('failed')
    }
  }, [])

  useEffect(() => void search(''), [search])

  const asked = useRef('')
  useEffect(() => {
    if (text === asked.current) return
    const timer = setTimeout(() => {
      asked.current = text
      void search(text)
    }, TYPING_MS)
    return () => clearTimeout(timer)
  }, [text, search])

  return {
    groups: found.groups,
    status,
    reload: () => search(text),
    retry() {
      setStatus('loading')
      void search(text)
    },
  }
}
