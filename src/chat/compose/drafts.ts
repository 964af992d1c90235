import { create } from 'zustand'
import { useSession } from '../../account/session'
import { cacheKey } from '../../account/sessionCache'
import { persistedItems } from '../store/persistedItems'

export const MAX_TEXT_LENGTH = 4000

/** By conversation, or by the name of what is commented on. */
type Drafts = Readonly<Record<number | string, string>>

/** What has been typed and not sent: it outlives the text field, and the app. */
export const useDrafts = create<Drafts>()(() => ({}))

export const setDraft = (about: number | string, text: string) =>
  useDrafts.setState({ [about]: text })

/** A text that was refused comes back, before what has been typed meanwhile. */
export function returnToDraft(convId: number, text: string) {
  const typed = useDrafts.getState()[convId]
  setDraft(convId, typed ? `${text}\n${typed}` : text)
}

const device = persistedItems<string>(cacheKey.drafts, (kept) =>
  useDrafts.setState((typed) => ({ ...kept, ...typed })),
)
void device.load()
useDrafts.subscribe((drafts) =>
  device.keep(Object.fromEntries(Object.entries(drafts).filter(([, text]) => text))),
)

useSession.subscribe(({ user }, before) => {
  if (user?.id === before.user?.id) return
  device.leave()
  // Whoever signs in while writing goes on with the same text.
  if (before.user) useDrafts.setState({}, true)
  void device.load()
})
