import { useEffect, useState } from 'react'
import { Platform } from 'react-native'

// A phone has one window.
const isWeb = Platform.OS === 'web'
const open = () => new BroadcastChannel('shared screen')
const self = isWeb ? crypto.randomUUID() : ''

/** Without `isShared` it is a question to all others. */
type Word = { from: string; isShared?: boolean }

/** Tells the other windows of this browser whether this one shares the screen. */
export function useBroadcastSharing(isShared: boolean) {
  useEffect(() => {
    if (!isShared || !isWeb) return
    const channel = open()
    const tell = (now: boolean) => channel.postMessage({ from: self, isShared: now })
    const end = () => tell(false)
    channel.onmessage = ({ data }: MessageEvent<Word>) => {
      if (data.isShared === undefined) tell(true)
    }
    tell(true)
    window.addEventListener('pagehide', end)
    return () => {
      end()
      window.removeEventListener('pagehide', end)
      channel.close()
    }
  }, [isShared])
}

/** Whether another window of this browser shares the screen, and so perhaps this one too. */
export function useSharedElsewhere(): boolean {
  const [sharers, setSharers] = useState<string[]>([])
  useEffect(() => {
    if (!isWeb) return
    const channel = open()
    channel.onmessage = ({ data: { from, isShared } }: MessageEvent<Word>) => {
      if (isShared === undefined || from === self) return
      setSharers((now) => [...now.filter((one) => one !== from), ...(isShared ? [from] : [])])
    }
    channel.postMessage({ from: self })
    return () => channel.close()
  }, [])
  return sharers.length > 0
}

const sessions = isWeb ? new BroadcastChannel('session') : null

/** The session has changed: other windows of this browser still show the former one. */
export const broadcastSessionChange = () => sessions?.postMessage(null)

/** Starts this window anew whenever another one has changed the session. */
export function reloadOnSessionChange() {
  if (sessions) sessions.onmessage = () => location.reload()
}
