import type { InboxItem } from '../../api/account'
import { openSmartLink } from '../../links/smartLinks'
import { navigationRef } from '../../navigation/navigationRef'
import { inboxTarget } from './inboxTarget'

export function openInboxItem(item: InboxItem) {
  const target = inboxTarget(item)
  if (!target) return
  if ('link' in target) {
    openSmartLink(target.link)
  } else if (navigationRef.isReady()) {
    // The target pairs each route with its own parameters; the navigator's type takes one at a time.
    const open = navigationRef.navigate as (name: string, params?: object) => void
    open(target.route, target.params)
  }
}
