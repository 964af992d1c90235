import { create } from 'zustand'
import { useSession } from '../../account/session'
import { cacheKey } from '../../account/sessionCache'
import { keptOnDevice } from '../store/keptOnDevice'

export const LONGEST_TEXT = 4000

type Drafts = Readonly<Record<number, string>>

/** What has been typed and not sent, by conversation: it outlives the text field, and the app. */
export const useDrafts = create<Drafts>()(() => ({}))

export const setDraft = (convId: number, text: string) => useDrafts.setState({ [convId]: text })

/** A text that was refused comes back, before what has been typed meanwhile. */
export function returnToDraft(convId: number, text: string) {
  const typed = useDrafts.getState()[convId]
  setDraft(convId, typed ? `${text}\n${typed}` : text)
}

const device = keptOnDevice<Drafts>(cacheKey.chatDrafts, (kept) =>
  useDrafts.setState((typed) => ({ ...kept, ...typed })),
)
void device.load()
useDrafts.subscribe((drafts) =>
  device.keep(Object.fromEntries(Object.entries(drafts).filter(([, text]) => text))),
)

useSession.subscribe(({ user }, before) => {
  if (user?.id === before.user?.id) return
  device.leave()
  useDrafts.setState({}, true)
  void device.load()
})
