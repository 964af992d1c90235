import { navigationRef } from '../navigation/navigationRef'
import { openUrl } from '../platform/links'
import { type LinkKind, links } from './linkKinds'
import { codeAnywhere, isOwnLink } from './productLinks'

/** Opens a link to a group, a person or a room inside the app. False when it is none. */
export function routeZelvLink(url: string): boolean {
  if (!isOwnLink(url) || !navigationRef.isReady()) return false
  for (const kind of ['group', 'user', 'live'] satisfies LinkKind[]) {
    const code = codeAnywhere(kind, url)
    if (!code) continue
    links[kind].open(navigationRef, code)
    return true
  }
  return false
}

/** Follows a link that somebody wrote: inside the app where it can, else with the system. */
export function openSmartLink(url: string) {
  if (routeZelvLink(url)) return
  openUrl(url).catch(() => {}) // refused as unsafe, or the system knows no program for it
}
