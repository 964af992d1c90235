import { useState } from 'react'
import { type ChatMessage, messageKey } from '../store/records'
import { useChat } from '../store/useChat'

export type MessageActions = ReturnType<typeof useMessageActions>

/**
 * The state of the message menu, selection, replies and viewers. The room passes taps to it and mounts
 * `MessageLayers`, and `SelectionBar` instead of the composer during a selection.
 */
export function useMessageActions() {
  const [quoted, setReply] = useState<ChatMessage | null>(null)
  const [pressed, setPressed] = useState<{ message: ChatMessage; pageY?: number } | null>(null)
  const reply = useCurrentVersion(quoted)
  const message = useCurrentVersion(pressed?.message)
  /** Null without a selection. */
  const [selection, setSelection] = useState<ReadonlySet<string> | null>(null)
  const [forwarding, setForwarding] = useState<ChatMessage[] | null>(null)
  const [picture, setPicture] = useState<{ url: string; thumb?: string } | null>(null)
  const [video, setVideo] = useState<string | null>(null)

  return {
    reply,
    setReply,
    menu: message && { message, pageY: pressed?.pageY },
    openMenu: (message: ChatMessage, pageY?: number) => setPressed({ message, pageY }),
    closeMenu: () => setPressed(null),
    selecting: selection !== null,
    endSelection: () => setSelection(null),
    isSelected: (message: ChatMessage) => selection?.has(messageKey(message)) ?? false,
    /** Also starts a selection. */
    toggle(message: ChatMessage) {
      const key = messageKey(message)
      setSelection((current) => {
        const next = new Set(current)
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

/** Returns the current version of a message, or null after a recall. */
function useCurrentVersion(message: ChatMessage | null | undefined): ChatMessage | null {
  return useChat(({ msgs }) => {
    const key = message && messageKey(message)
    const current = key && msgs[message.convId]?.find((each) => messageKey(each) === key)
    return current && current.type !== 'recall' && !current.moderated ? current : null
  })
}
