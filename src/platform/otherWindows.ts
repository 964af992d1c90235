import { useEffect, useState } from 'react'
import { Platform } from 'react-native'

// A phone has one window.
const isWeb = Platform.OS === 'web'
const open = () => new BroadcastChannel('shared screen')
const self = isWeb ? crypto.randomUUID() : ''

/** Without `isShared`, the message asks all other tabs for their state. */
type Word = { from: string; isShared?: boolean }

/** Tells the other tabs of this browser whether this one shares the screen. */
export function useBroadcastSharing(isShared: boolean) {
  useEffect(() => {
    if (!isShared || !isWeb) return
    const channel = open()
    const broadcast = (now: boolean) => channel.postMessage({ from: self, isShared: now })
    const end = () => broadcast(false)
    channel.onmessage = ({ data }: MessageEvent<Word>) => {
      if (data.isShared === undefined) broadcast(true)
    }
    broadcast(true)
    window.addEventListener('pagehide', end)
    return () => {
      end()
      window.removeEventListener('pagehide', end)
      channel.close()
    }
  }, [isShared])
}

/** Whether another tab shares the screen, and may therefore show this one. */
export function useSharedElsewhere(): boolean {
  const [sharers, setSharers] = useState<string[]>([])
  useEffect(() => {
    if (!isWeb) return
    const channel = open()
    channel.onmessage = ({ data: { from, isShared } }: MessageEvent<Word>) => {
      if (isShared === undefined || from === self) return
      setSharers((current) => [...current.filter((id) => id !== from), ...(isShared ? [from] : [])])
    }
    channel.postMessage({ from: self })
    return () => channel.close()
  }, [])
  return sharers.length > 0
}

const sessions = isWeb ? new BroadcastChannel('session') : null

/** Tells other tabs of this browser that the session has changed. */
export const broadcastSessionChange = () => sessions?.postMessage(null)

/** Reloads this tab when another one has changed the session. */
export function reloadOnSessionChange() {
  if (sessions) sessions.onmessage = () => location.reload()
}
