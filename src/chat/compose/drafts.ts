import { create } from 'zustand'
import { useSession } from '../../account/session'

export const LONGEST_TEXT = 4000

/** What has been typed and not sent, by conversation: it outlives the text field. */
export const useDrafts = create<Readonly<Record<number, string>>>()(() => ({}))

export const setDraft = (convId: number, text: string) => useDrafts.setState({ [convId]: text })

/** A text that was refused comes back, before what has been typed meanwhile. */
export function returnToDraft(convId: number, text: string) {
  const typed = useDrafts.getState()[convId]
  setDraft(convId, typed ? `${text}\n${typed}` : text)
}

useSession.subscribe(({ user }, before) => {
  if (user?.id !== before.user?.id) useDrafts.setState({}, true)
})
