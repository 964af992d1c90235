import { Live } from '../../api/live'
import { inRoom } from './inRoom'
import { mapMessage, mergeMsgs } from './messages'
import type { GetLive, RoomChat, SetLive } from './state'

const REACTION_PAUSE_MS = 700
let lastReactionAt = 0

export const randomKey = (length: number) =>
  Math.random()
    .toString(36)
    .slice(2, 2 + length)
    .padEnd(length, '0')

export const roomChat = (set: SetLive, get: GetLive): RoomChat => ({
  async loadHistory() {
    await inRoom(get, Live.messages, ({ messages = [] }) =>
      set({ messages: messages.map(mapMessage) }),
    )
  },

  async loadMore() {
    const oldest = get().messages.find(({ id }) => id !== undefined)?.id
    if (oldest === undefined) return
    await inRoom(
      get,
      (code) => Live.messages(code, oldest),
      ({ messages = [] }) =>
        set((held) => ({ messages: mergeMsgs(held.messages, messages.map(mapMessage)) })),
    )
  },

  async send(text) {
    const content = text.trim()
    if (!get().room || !content) return
    const userId = get().myId ?? 0
    const createdAt = Date.now()
    const clientKey = `${userId}-${createdAt}-${randomKey(6)}`
    const line = { userId, kind: 'text' as const, content, createdAt, clientKey, pending: true }
    set(({ messages }) => ({ messages: mergeMsgs(messages, [line]) }))

    const sent = await inRoom(
      get,
      (code) => Live.sendMessage(code, { kind: 'text', content }),
      ({ message }) => {
        const confirmed = message ? mapMessage(message) : line
        set(({ messages }) => ({
          messages: mergeMsgs(messages, [{ ...confirmed, clientKey, pending: false }]),
        }))
      },
    )
    if (sent) return
    set(({ messages }) => ({
      messages: messages.map((held) =>
        held.clientKey === clientKey ? { ...held, pending: false, failed: true } : held,
      ),
    }))
  },

  hideMessage: (id) =>
    inRoom(
      get,
      (code) => Live.hideMessage(code, id),
      () => set(({ messages }) => ({ messages: messages.filter((line) => line.id !== id) })),
    ),

  clearScreen: () => inRoom(get, Live.clearMessages, () => set({ messages: [] })),

  async sendReaction(emoji) {
    if (!get().room || Date.now() - lastReactionAt < REACTION_PAUSE_MS) return
    lastReactionAt = Date.now()
    await inRoom(get, (code) => Live.reaction(code, emoji))
  },

  dropReaction: (key) =>
    set(({ reactions }) => ({ reactions: reactions.filter((reaction) => reaction.key !== key) })),
})
