/*
 * Lets the tabs of one browser tell each other, over two broadcast channels, who shares the screen
 * and that the session has changed. A sharing tab announces itself and answers questions; a
 * watching tab asks once on mounting and keeps a list of the ids that share.
 */
import { useEffect, useState } from 'react'
import type {
  FollowSession,
  TellSessionChanged,
  UseSharedElsewhere,
  UseTellShared,
} from './otherWindows.types'

const open = () => new BroadcastChannel('shared screen')
const self = crypto.randomUUID()

/** Without `isShared` it is a question to all others. */
type Word = { from: string; isShared?: boolean }

export const useTellShared: UseTellShared = (isShared) => {
  useEffect(() => {
    if (!isShared) return
    const channel = open()
    const tell = (now: boolean) => channel.postMessage({ from: self, isShared: now })
    const end = () => tell(false)
    channel.onmessage = ({ data }: MessageEvent<Word>) => {
      if (data.isShared === undefined) tell(true)
    }
    tell(true)
    // Closing the tab runs no effect cleanup, so without this its id would stay in the other tabs'
    // lists.
    window.addEventListener('pagehide', end)
    return () => {
      end()
      window.removeEventListener('pagehide', end)
      channel.close()
    }
  }, [isShared])
}

export const useSharedElsewhere: UseSharedElsewhere = () => {
  const [sharers, setSharers] = useState<string[]>([])
  useEffect(() => {
    const channel = open()
    channel.onmessage = ({ data: { from, isShared } }: MessageEvent<Word>) => {
      // Each hook opens its own channel, so a tab also hears itself, and its own id must not
      // count.
      if (isShared === undefined || from === self) return
      // Removing the id first keeps it single: with ['a', 'b'], another true from 'a' gives ['b',
      // 'a'] and a false gives ['b'].
      setSharers((now) => [...now.filter((one) => one !== from), ...(isShared ? [from] : [])])
    }
    channel.postMessage({ from: self })
    return () => channel.close()
  }, [])
  return sharers.length > 0
}

const sessions = new BroadcastChannel('session')

export const tellSessionChanged: TellSessionChanged = () => sessions.postMessage(null)

/**
 * A channel does not deliver to the object that posted, so the tab that tells does not reload
 * itself.
 */
export const followSession: FollowSession = () => {
  sessions.onmessage = () => location.reload()
}
