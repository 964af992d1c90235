import { Live } from '../../api/live'
import { inRoom } from './inRoom'
import { mapMessage, mergeMsgs } from './messages'
import type { LiveMessage } from './records'
import type { GetLive, RoomChat, SetLive } from './state'

const REACTION_PAUSE_MS = 700
let lastReactionAt = 0

export const randomKey = (length: number) =>
  Math.random()
    .toString(36)
    .slice(2, 2 + length)
    .padEnd(length, '0')

export const roomChat = (set: SetLive, get: GetLive): RoomChat => {
  const put = (line: LiveMessage) =>
    set(({ messages }) => ({ messages: mergeMsgs(messages, [line]) }))

  /** Under the same key it counts once, however often it has to be sent. */
  async function deliver(line: LiveMessage) {
    const { clientKey = '', content } = line
    put({ ...line, pending: true, failed: false })
    const isSent = await inRoom(
      get,
      (code) => Live.sendMessage(code, { kind: 'text', content, clientId: clientKey }),
      ({ message }) =>
        put({
          ...(message ? mapMessage(message) : line),
          clientKey,
          pending: false,
          failed: false,
        }),
    )
    const held = get().messages.find((one) => one.clientKey === clientKey)
    // Only the answer was lost when the room's socket has brought the line.
    if (!isSent && held) put({ ...held, pending: false, failed: held.id === undefined })
  }

  let isLoadingMore = false

  return {
    async loadHistory() {
      await inRoom(get, Live.messages, ({ messages = [] }) =>
        set({ messages: messages.map(mapMessage) }),
      )
    },

    async loadMore() {
      const oldest = get().messages.find(({ id }) => id !== undefined)?.id
      if (oldest === undefined || isLoadingMore) return
      isLoadingMore = true
      await inRoom(
        get,
        (code) => Live.messages(code, oldest),
        ({ messages = [] }) =>
          set((held) => ({ messages: mergeMsgs(held.messages, messages.map(mapMessage)) })),
      )
      isLoadingMore = false
    },

    async send(text) {
      const content = text.trim()
      if (!get().room || !content) return
      const userId = get().myId ?? 0
      const createdAt = Date.now()
      const clientKey = `${userId}-${createdAt}-${randomKey(6)}`
      await deliver({ userId, kind: 'text', content, createdAt, clientKey })
    },

    async resend(line) {
      if (line.failed) await deliver(line)
    },

    hideMessage: (id) =>
      inRoom(
        get,
        (code) => Live.hideMessage(code, id),
        () => set(({ messages }) => ({ messages: messages.filter((line) => line.id !== id) })),
      ),

    async sendReaction(emoji) {
      if (!get().room || Date.now() - lastReactionAt < REACTION_PAUSE_MS) return
      lastReactionAt = Date.now()
      await inRoom(get, (code) => Live.reaction(code, emoji))
    },

    dropReaction: (key) =>
      set(({ reactions }) => ({ reactions: reactions.filter((reaction) => reaction.key !== key) })),
  }
}
