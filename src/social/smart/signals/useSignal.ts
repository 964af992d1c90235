/*
 * Binds the loading and commenting of one signal to useDiscussion.
 */
import { Radar, type RadarSignal } from '../../../api/social'
import { useDiscussion } from '../../kit/useDiscussion'

/** A signal with its comments. */
export const useSignal = (id: number) =>
  useDiscussion<RadarSignal>(`signal ${id}`, {
    // Throwing makes read fail without a signal, so a successful read has an item.
    async read() {
      const { signal, comments = [] } = await Radar.signal(id)
      if (!signal) throw new Error('an answer without its signal')
      return { item: signal, comments }
    },
    send: (text, clientId) => Radar.comment(id, text, clientId),
  })
