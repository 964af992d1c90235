import { useEffect, useEffectEvent } from 'react'
import { mediaLibrary } from '../platform/mediaLibrary'
import type { MediaKind } from '../platform/mediaLibrary.types'
import { usePages } from '../ui/usePages'

const PAGE = 90
const SETTLE_MS = 250

/** What the app may see of the library, newest first, kept current while the user changes the grant. */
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
    // A change of the grant arrives as a burst of events.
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
