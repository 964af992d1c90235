import { navigationRef } from '../navigation/navigationRef'
import { openUrl } from '../platform/links'
import { secondWebHost } from '../platform/settings'
import { extractGroupCode, extractLiveCode, linkHost } from './findLinks'

const secondHost = new URL(secondWebHost).host.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
const ownLink = new RegExp(
  `^(?:zelvian|korrimo):|https?://(?:www\\.)?(?:${linkHost}|${secondHost})/`,
  'i',
)

/** Opens a link to a group, a person or a room inside the app. False when it is none. */
export function routeZelvLink(url: string): boolean {
  if (!ownLink.test(url) || !navigationRef.isReady()) return false
  const group = extractGroupCode(url)
  const handle = url.match(/\/u\/(\w{3,32})/)?.[1]
  const room = extractLiveCode(url)
  if (group) navigationRef.navigate('GroupDiscover', { code: group })
  else if (handle) navigationRef.navigate('Profile', { handle: handle.toLowerCase() })
  else if (room) navigationRef.navigate('LiveRoom', { code: room })
  else return false
  return true
}

/** Follows a link that somebody wrote: inside the app where it can, else with the system. */
export function openSmartLink(url: string) {
  if (routeZelvLink(url)) return
  openUrl(url).catch(() => {}) // refused as unsafe, or the system knows no program for it
}
