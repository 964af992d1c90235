import { useEffect } from 'react'
import { useChat } from '../../chat/store/useChat'
import { getLiveVoice } from './voiceEngine'

/** Whom I blocked I do not hear, in this room or any other. */
export function useBlockedVoices() {
  const blockedIds = useChat((chat) => chat.blockedIds)
  useEffect(() => {
    for (const userId of blockedIds) getLiveVoice().muteRemote(userId, true)
    return () => {
      for (const userId of blockedIds) getLiveVoice().muteRemote(userId, false)
    }
  }, [blockedIds])
}
