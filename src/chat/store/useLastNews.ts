import { useChat } from './useChat'

/** Marks the last line of the service in a chat: somebody has joined, or a setting has changed. */
export const useLastNews = (convId: number) =>
  useChat(({ msgs }) => msgs[convId]?.findLast(({ type }) => type === 'system')?.seq)
