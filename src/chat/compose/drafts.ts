import { create } from 'zustand'
import { useSession } from '../../account/session'
import { cacheKey } from '../../account/sessionCache'
import { persistedItems } from '../store/persistedItems'

export const MAX_TEXT_LENGTH = 4000

/** Drafts by conversation or by the key of a commented item. */
type Drafts = Readonly<Record<number | string, string>>

/** Unsent texts, which survive a restart of the app. */
export const useDrafts = create<Drafts>()(() => ({}))

export const setDraft = (key: number | string, text: string) => useDrafts.setState({ [key]: text })

/** Puts a refused text back into the draft, before newer text. */
export function returnToDraft(convId: number, text: string) {
  const typed = useDrafts.getState()[convId]
  setDraft(convId, typed ? `${text}\n${typed}` : text)
}

const device = persistedItems<string>(cacheKey.drafts, (saved) =>
  useDrafts.setState((typed) => ({ ...saved, ...typed })),
)
void device.load()
useDrafts.subscribe((drafts) =>
  device.keep(Object.fromEntries(Object.entries(drafts).filter(([, text]) => text))),
)

useSession.subscribe(({ user }, before) => {
  if (user?.id === before.user?.id) return
  device.leave()
  // A draft typed before signing in is kept.
  if (before.user) useDrafts.setState({}, true)
  void device.load()
})
