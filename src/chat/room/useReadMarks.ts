/*
 * Marks a conversation as read while it is the active one, its history is ready and the app is in
 * the foreground.
 */
import { useEffect, useSyncExternalStore } from 'react'
import { AppState } from 'react-native'
import { lastSeq } from '../store/mergeMessages'
import { useChat } from '../store/useChat'

/** What has arrived counts as read once somebody can see it. */
export function useReadMarks(convId: number) {
  const newest = useChat(({ msgs }) => lastSeq(msgs[convId]))
  const isShown = useChat(
    ({ activeConvId, history }) => activeConvId === convId && history === 'ready',
  )
  const isAwake = useSyncExternalStore(watchApp, () => AppState.currentState === 'active')
  const isSeen = isShown && isAwake
  // The effect does not use the newest position, but depends on it so that a message arriving in
  // an open room is marked too. Returning to the app also runs it.
  useEffect(() => {
    if (isSeen) void useChat.getState().markRead(convId)
  }, [convId, newest, isSeen])
}

/**
 * Kept outside the hook: a new function at each render would make React subscribe again each time.
 */
function watchApp(tell: () => void) {
  const subscription = AppState.addEventListener('change', tell)
  return () => subscription.remove()
}
