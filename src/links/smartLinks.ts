import { navigationRef } from '../navigation/navigationRef'
import { openUrl } from '../platform/links'
import { type LinkKind, links } from './linkKinds'
import { codeOnAnyHost, isOwnLink } from './productLinks'

/** Opens a link to a group, a user or a live room inside the app. Returns false for any other link. */
export function routeZelvLink(url: string): boolean {
  if (!isOwnLink(url) || !navigationRef.isReady()) return false
  for (const kind of ['group', 'user', 'live'] satisfies LinkKind[]) {
    const code = codeOnAnyHost(kind, url)
    if (!code) continue
    links[kind].open(navigationRef, code)
    return true
  }
  return false
}

/** Opens a link from a message or post, inside the app if possible. */
export function openSmartLink(url: string) {
  if (routeZelvLink(url)) return
  openUrl(url).catch(() => {}) // The URL is unsafe, or no app can open it.
}
