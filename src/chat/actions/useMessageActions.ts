import { useState } from 'react'
import type { ChatMessage } from '../store/records'
import { messageKey } from './messageKey'

export type MessageActions = ReturnType<typeof useMessageActions>

/**
 * What the room's user is doing with messages. The room hands its taps here and mounts
 * `MessageLayers` above everything, and `SelectionBar` in place of the composer while selecting.
 */
export function useMessageActions() {
  const [reply, setReply] = useState<ChatMessage | null>(null)
  const [menu, setMenu] = useState<{ message: ChatMessage; pageY?: number } | null>(null)
  /** Null while nobody is selecting. */
  const [selection, setSelection] = useState<ReadonlySet<string> | null>(null)
  const [forwarding, setForwarding] = useState<ChatMessage[] | null>(null)
  const [picture, setPicture] = useState<{ url: string; thumb?: string } | null>(null)
  const [video, setVideo] = useState<string | null>(null)

  return {
    reply,
    setReply,
    menu,
    openMenu: (message: ChatMessage, pageY?: number) => setMenu({ message, pageY }),
    closeMenu: () => setMenu(null),
    selecting: selection !== null,
    endSelection: () => setSelection(null),
    isSelected: (message: ChatMessage) => selection?.has(messageKey(message)) ?? false,
    /** Also begins a selection. */
    toggle(message: ChatMessage) {
      const key = messageKey(message)
      setSelection((now) => {
        const next = new Set(now)
        if (!next.delete(key)) next.add(key)
        return next
      })
    },
    forwarding,
    setForwarding,
    picture,
    viewImage: (url: string, thumb?: string) => setPicture({ url, thumb }),
    closeImage: () => setPicture(null),
    video,
    viewVideo: (url: string) => setVideo(url),
    closeVideo: () => setVideo(null),
  }
}
