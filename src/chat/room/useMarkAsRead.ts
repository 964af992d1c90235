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
 * Read receipts: marks messages as read that were visible on screen. In a direct chat with disappearing messages,
 * leaving deletes them. Returns the position of the newest seen message.
 */
export function useMarkAsRead(convId: number, group: boolean, list: List, newest: number) {
  const seen = useRef<{ from: number; upTo: number } | null>(null)
  const [seenUpTo, setSeenUpTo] = useState(0)
  const isVisible = useIsVisible(convId)

  // Recomputes the visible rows when the messages have changed. The list throws if this happens before
  // its layout.
  useEffect(() => {
    if (!isVisible) return
    const frame = requestAnimationFrame(() => list.current?.recomputeViewableItems())
    return () => cancelAnimationFrame(frame)
  }, [isVisible, newest, list])

  useFocusEffect(
    useCallback(() => {
      seen.current = null
      return () => {
        if (group || !seen.current) return
        const { from, upTo } = seen.current
        Im.burn(convId, upTo, from).catch(() => {}) // repeated at the next visit
      }
    }, [convId, group]),
  )

  const markVisible = ({ viewableItems }: { viewableItems: ViewToken<MessageRow>[] }) => {
    const seqs = viewableItems.flatMap(({ item }) => item?.message.seq ?? [])
    if (!isVisible || seqs.length === 0) return
    const { from, upTo } = seen.current ?? { from: Number.POSITIVE_INFINITY, upTo: 0 }
    seen.current = { from: Math.min(from, ...seqs), upTo: Math.max(upTo, ...seqs) }
    // Returning from another screen keeps the position.
    setSeenUpTo((before) => Math.max(before, upTo, ...seqs))
    void useChat.getState().markRead(convId, seen.current.upTo)
  }

  return { seenUpTo, markVisible }
}

/** True while the room is loaded, on top, and the app is active and unlocked. */
function useIsVisible(convId: number): boolean {
  const isShown = useChat(
    ({ activeConvId, history }) => activeConvId === convId && history === 'ready',
  )
  const isActive = useSyncExternalStore(
    subscribeToAppState,
    () => AppState.currentState === 'active',
  )
  const isLocked = useAppLock(({ locked }) => locked)
  return isShown && isActive && !isLocked
}

function subscribeToAppState(onChange: () => void) {
  const subscription = AppState.addEventListener('change', onChange)
  return () => subscription.remove()
}
