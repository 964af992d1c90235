import { useFocusEffect } from '@react-navigation/native'
import type { FlashListRef, ViewToken } from '@shopify/flash-list'
import {
  type RefObject,
  useCallback,
  useEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import { AppState } from 'react-native'
import { Im } from '../../api/im'
import { useAppLock } from '../../platform/useAppLock'
import { useChat } from '../store/useChat'
import type { MessageRow } from './messageRows'

type List = RefObject<FlashListRef<MessageRow> | null>

/**
 * What was on the screen of somebody who looks at it is read, and in a direct chat it may burn when
 * the chat is left: the service knows whether it does. Answers the newest place that was seen.
 */
export function useMarkAsRead(convId: number, group: boolean, list: List, newest: number) {
  const seen = useRef<{ from: number; upTo: number } | null>(null)
  const [seenUpTo, setSeenUpTo] = useState(0)
  const isWatched = useWatched(convId)

  // The list tells of the places in view; other messages may stand there by now, or none: it fails
  // when it is asked before it has laid them out.
  useEffect(() => {
    if (!isWatched) return
    const frame = requestAnimationFrame(() => list.current?.recomputeViewableItems())
    return () => cancelAnimationFrame(frame)
  }, [isWatched, newest, list])

  useFocusEffect(
    useCallback(() => {
      seen.current = null
      return () => {
        if (group || !seen.current) return
        const { from, upTo } = seen.current
        Im.burn(convId, upTo, from).catch(() => {}) // the next visit burns it
      }
    }, [convId, group]),
  )

  const noteSeen = ({ viewableItems }: { viewableItems: ViewToken<MessageRow>[] }) => {
    const seqs = viewableItems.flatMap(({ item }) => item?.message.seq ?? [])
    if (!isWatched || seqs.length === 0) return
    const { from, upTo } = seen.current ?? { from: Number.POSITIVE_INFINITY, upTo: 0 }
    seen.current = { from: Math.min(from, ...seqs), upTo: Math.max(upTo, ...seqs) }
    // Whoever looked at another screen has not forgotten what stands further down.
    setSeenUpTo((before) => Math.max(before, upTo, ...seqs))
    void useChat.getState().markRead(convId, seen.current.upTo)
  }

  return { seenUpTo, noteSeen }
}

/** Somebody sees the room, with nothing missing in it: it is in front, awake and not locked. */
function useWatched(convId: number): boolean {
  const isShown = useChat(
    ({ activeConvId, history }) => activeConvId === convId && history === 'ready',
  )
  const isAwake = useSyncExternalStore(watchApp, () => AppState.currentState === 'active')
  const isLocked = useAppLock(({ locked }) => locked)
  return isShown && isAwake && !isLocked
}

function watchApp(tell: () => void) {
  const subscription = AppState.addEventListener('change', tell)
  return () => subscription.remove()
}
