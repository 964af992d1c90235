import { useFocusEffect } from '@react-navigation/native'
import type { FlashListRef, ViewToken } from '@shopify/flash-list'
import { type RefObject, useCallback, useRef } from 'react'
import { Im } from '../../api/im'
import type { MessageRow } from './messageRows'

/**
 * When a direct chat is left, what was on its screen may burn; the service knows whether it does.
 * Nobody loses a message that they had not scrolled to.
 */
export function useBurning(
  convId: number,
  group: boolean,
  list: RefObject<FlashListRef<MessageRow> | null>,
) {
  const seen = useRef<{ from: number; upTo: number } | null>(null)

  useFocusEffect(
    useCallback(() => {
      seen.current = null
      // Who comes back sees the same rows again, which is no change to the list.
      list.current?.recomputeViewableItems()
      return () => {
        if (group || !seen.current) return
        const { from, upTo } = seen.current
        Im.burn(convId, upTo, from).catch(() => {}) // the next visit burns it
      }
    }, [convId, group, list]),
  )

  return useCallback(({ viewableItems }: { viewableItems: ViewToken<MessageRow>[] }) => {
    for (const { item } of viewableItems) {
      const seq = item?.message.seq
      if (!seq) continue
      const { from, upTo } = seen.current ?? { from: seq, upTo: seq }
      seen.current = { from: Math.min(from, seq), upTo: Math.max(upTo, seq) }
    }
  }, [])
}
