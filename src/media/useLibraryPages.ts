import { useCallback, useEffect, useRef, useState } from 'react'
import { mediaLibrary } from '../platform/mediaLibrary'
import type { LibraryItem, MediaKind } from '../platform/mediaLibrary.types'

const PAGE = 90
const SETTLE_MS = 250

type Status = 'ready' | 'loading' | 'loadingMore' | 'failed' | 'moreFailed'

/** What the app may see of the library, newest first, kept current while the user changes the grant. */
export function useLibraryPages(kind: MediaKind) {
  const [items, setItems] = useState<LibraryItem[]>([])
  const [status, setStatus] = useState<Status>('loading')
  const next = useRef<{ cursor?: string; more: boolean }>({ more: false })
  const generation = useRef(0)

  const reload = useCallback(async () => {
    generation.current += 1
    const mine = generation.current
    setStatus('loading')
    try {
      const page = await mediaLibrary.page({ kind, first: PAGE })
      if (mine !== generation.current) return
      setItems(page.items)
      next.current = { cursor: page.endCursor, more: page.hasNextPage }
      setStatus('ready')
    } catch {
      if (mine !== generation.current) return
      console.warn('[MediaPickerHost] page failed')
      setItems([])
      next.current = { more: false }
      setStatus('failed')
    }
  }, [kind])

  const loadMore = async () => {
    if (status === 'loading' || status === 'loadingMore' || !next.current.more) return
    const mine = generation.current
    setStatus('loadingMore')
    try {
      const page = await mediaLibrary.page({ kind, first: PAGE, after: next.current.cursor })
      if (mine !== generation.current) return
      setItems((now) => {
        const known = new Set(now.map(({ id }) => id))
        return [...now, ...page.items.filter(({ id }) => !known.has(id))]
      })
      next.current = { cursor: page.endCursor, more: page.hasNextPage }
      setStatus('ready')
    } catch {
      if (mine !== generation.current) return
      console.warn('[MediaPickerHost] load more failed')
      setStatus('moreFailed')
    }
  }

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>
    void reload()
    // A change of the grant arrives as a burst of events.
    let stop = () => {}
    try {
      stop = mediaLibrary.onChange(() => {
        clearTimeout(timer)
        timer = setTimeout(() => void reload(), SETTLE_MS)
      })
    } catch {
      console.warn('[MediaPickerHost] change listener failed')
    }
    return () => {
      generation.current += 1
      clearTimeout(timer)
      stop()
    }
  }, [reload])

  return { items, status, reload, loadMore }
}
