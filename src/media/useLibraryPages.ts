import { useEffect, useEffectEvent } from 'react'
import { mediaLibrary } from '../platform/mediaLibrary'
import type { MediaKind } from '../platform/mediaLibrary.types'
import { usePages } from '../ui/usePages'

const PAGE = 90
const SETTLE_MS = 250

/** Loads the photos that the app may access, newest first. Reloads if the user changes the selection. */
export function useLibraryPages(kind: MediaKind) {
  const pages = usePages(
    kind,
    async (after?: string) => {
      const page = await mediaLibrary.page({ kind, first: PAGE, after })
      return { items: page.items, next: page.hasNextPage ? page.endCursor : undefined }
    },
    ({ id }) => id,
  )

  const refresh = useEffectEvent(pages.refresh)
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>
    // A changed selection triggers many events at once.
    let stop = () => {}
    try {
      stop = mediaLibrary.onChange(() => {
        clearTimeout(timer)
        timer = setTimeout(() => void refresh(), SETTLE_MS)
      })
    } catch {
      console.warn('[MediaPickerHost] change listener failed')
    }
    return () => {
      clearTimeout(timer)
      stop()
    }
  }, [])

  return pages
}
