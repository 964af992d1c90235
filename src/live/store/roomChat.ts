import { ApiError } from '../../api/ApiError'
import { Live } from '../../api/live'
import { inRoom, requestInRoom } from './inRoom'
import { mapMessage, mergeMsgs, refreshMsgs } from './messages'
import type { LiveMessage } from './records'
import type { GetLive, SetLive } from './state'

const MIN_REACTION_INTERVAL_MS = 700
let lastReactionAt = 0

export const randomKey = (length: number) =>
  Math.random()
    .toString(36)
    .slice(2, 2 + length)
    .padEnd(length, '0')

const SENT = { pending: false, failed: false }

/** The actions return whether the service accepted them. Changes arrive through the room's socket. */
export const roomChat = (set: SetLive, get: GetLive) => {
  const updateLine = (line: LiveMessage) =>
    set(({ messages }) => ({ messages: mergeMsgs(messages, [line]) }))

  /**
   * Sends a line. The client key prevents duplicates after a retry. A refused line goes back into the
   * input field, and the caller gets the error.
   */
  async function deliver(line: LiveMessage) {
    const { clientKey = '', content } = line
    updateLine({ ...line, pending: true, failed: false, failedAfter: undefined })
    try {
      return await requestInRoom(
        get,
        (code) => Live.sendMessage(code, { kind: 'text', content, clientId: clientKey }),
        ({ message }) =>
          updateLine({ ...(message ? mapMessage(message) : line), ...SENT, clientKey }),
      )
    } catch (error) {
      const { messages } = get()
      const line = messages.find((each) => each.clientKey === clientKey)
      if (!line) return true // The room was left meanwhile.
      // The socket has already brought the line, so only the response was lost.
      if (line.id !== undefined) updateLine({ ...line, ...SENT })
      else if (error instanceof ApiError && error.status < 500) {
        set(({ messages, draft }) => ({
          messages: messages.filter((each) => each.clientKey !== clientKey),
          draft: `${content} ${draft}`.trim(),
        }))
        throw error
      } else {
        const failedAfter = messages.findLast(({ id }) => id !== undefined)?.id
        updateLine({ ...line, pending: false, failed: true, failedAfter })
      }
      return true
    }
  }

  let isLoadingMore = false

  return {
    async loadHistory(): Promise<void> {
      await inRoom(get, Live.messages, ({ messages = [] }) =>
        set((line) => ({ messages: refreshMsgs(line.messages, messages.map(mapMessage)) })),
      )
    },

    async loadMore(): Promise<void> {
      const oldest = get().messages.find(({ id }) => id !== undefined)?.id
      if (oldest === undefined || isLoadingMore) return
      isLoadingMore = true
      await inRoom(
        get,
        (code) => Live.messages(code, oldest),
        ({ messages = [] }) =>
          set((line) => ({ messages: mergeMsgs(line.messages, messages.map(mapMessage)) })),
      )
      isLoadingMore = false
    },

    write: (draft: string): void => set({ draft }),

    /** Sends the draft. A refused text becomes the draft again, and the error is thrown. */
    async send(): Promise<boolean> {
      const content = get().draft.trim()
      if (!get().room || !content) return true
      set({ draft: '' })
      const userId = get().myId ?? 0
      const createdAt = Date.now()
      const clientKey = `${userId}-${createdAt}-${randomKey(6)}`
      return deliver({ userId, kind: 'text', content, createdAt, clientKey })
    },

    /** Sends a failed line again. */
    resend: async (line: LiveMessage): Promise<boolean> => !line.failed || deliver(line),

    hideMessage: (id: number): Promise<boolean> =>
      requestInRoom(
        get,
        (code) => Live.hideMessage(code, id),
        () => set(({ messages }) => ({ messages: messages.filter((line) => line.id !== id) })),
      ),

    async sendReaction(emoji: string): Promise<void> {
      if (!get().room || Date.now() - lastReactionAt < MIN_REACTION_INTERVAL_MS) return
      lastReactionAt = Date.now()
      await inRoom(get, (code) => Live.reaction(code, emoji))
    },

    dropReaction: (key: string): void =>
      set(({ reactions }) => ({ reactions: reactions.filter((reaction) => reaction.key !== key) })),
  }
}
