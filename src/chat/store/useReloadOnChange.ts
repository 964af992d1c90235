import { useEffect, useRef } from 'react'

/** Asks again at each change of what tells of news, and not before the first. */
export function useReloadOnChange(news: unknown, reload: () => unknown) {
  const known = useRef(news)
  useEffect(() => {
    if (news !== known.current) void reload()
    known.current = news
  }, [news, reload])
}
