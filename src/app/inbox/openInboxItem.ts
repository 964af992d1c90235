import type { InboxItem } from '../../api/account'
import { navigationRef } from '../../navigation/navigationRef'
import { openUrl } from '../../platform/links'
import { inboxTarget } from './inboxTarget'

export function openInboxItem(item: InboxItem) {
  const target = inboxTarget(item)
  if (!target) return
  if ('link' in target) {
    openUrl(target.link).catch(() => {}) // a link that nothing answers
  } else if (navigationRef.isReady()) {
    // The target pairs each route with its own parameters; the navigator's type takes one at a time.
    const open = navigationRef.navigate as (name: string, params?: object) => void
    open(target.route, target.params)
  }
}
