import { useEffect } from 'react'
import { useSession } from '../account/session'
import { whenCanInterrupt } from '../account/useCanInterrupt'
import { ApiError } from '../api/ApiError'
import { Live, type LiveRoomInfo } from '../api/live'
import { fmtT, translated } from '../i18n/i18n'
import { type LinkKind, links } from '../links/linkKinds'
import {
  extractGroupCode,
  extractHandle,
  extractHongbaoCode,
  extractLiveCode,
  extractRpCode,
  extractWcUri,
} from '../links/productLinks'
import { navigationRef } from '../navigation/navigationRef'
import { dropCache, readCache, writeCache } from '../platform/cache'
import { DAY } from '../platform/durations'
import { launchUrl, onUrl } from '../platform/links'
import { shareInbox } from '../platform/shareIntent'
import type { ShareIntent } from '../platform/shareIntent.types'
import { whenSheetClosed } from '../platform/transitions'
import { askToConfirm } from '../ui/dialogs'
import { addKnownHost, isKnownHost } from './knownHosts'

type Kind = 'pairing' | LinkKind

/** A URL may contain several links, which open in this order. */
const finders: [Kind, (url: string) => string | null][] = [
  ['pairing', extractWcUri],
  ['campaign', extractHongbaoCode],
  ['group', extractGroupCode],
  ['live', extractLiveCode],
  ['redPacket', extractRpCode],
  ['user', extractHandle],
]

function open(kind: Kind, found: string) {
  const { user } = useSession.getState()
  if (kind === 'pairing') navigationRef.navigate('WalletConnect', { uri: found })
  else if (kind === 'live' && user) void askToEnter(found, user.id)
  else links[kind].open(navigationRef, found)
}

/** The host sees who enters. A link with a misleading text would reveal to a stranger who tapped it. */
async function askToEnter(code: string, userId: number) {
  const enter = () => links.live.open(navigationRef, code)
  let room: LiveRoomInfo | undefined
  try {
    const found = await Live.detail(code)
    room = found.room
    if (found.myRole || room?.hostUserId === userId) return enter()
    if (room && (await isKnownHost(userId, room.hostUserId).catch(() => false))) return enter()
  } catch (error) {
    // The screen says why a room can't be entered. After other errors, the room may be live.
    if (error instanceof ApiError && [403, 404, 410].includes(error.status)) return enter()
  }
  const host = room?.hostName && fmtT(translated('{name} 正在直播'), { name: room.hostName })
  const lines = [room?.title, host, translated('房间里的人会看到你进来。')]
  const message = lines.filter(Boolean).join('\n')
  if (!(await askToConfirm(translated('进入直播间'), message, translated('进入', '加入')))) return
  enter()
  if (room) await addKnownHost(userId, room.hostUserId)
}

/** The latest link of each kind that could not be opened yet, because the app was starting or showed a recovery code. */
const pendingLinks: { [kind in Kind]?: string } = {}
let pendingShare: ShareIntent | null = null

/** Stores the last link of a guest, who may restart the app while signing up. */
const GUEST_LINK = 'guest_link'
let hasFollowed = false
let storing: Promise<void> | undefined

async function openGuestLink() {
  await storing
  const stored = await readCache<{ url: string; at: number }>(GUEST_LINK)
  if (!stored) return
  await dropCache(GUEST_LINK)
  if (!hasFollowed && Date.now() - stored.at < DAY) follow(stored.url)
}

function follow(url: string) {
  const { user, openOnboarding } = useSession.getState()
  if (!user && url.endsWith('?join')) openOnboarding('create', extractHandle(url))
  for (const [kind, find] of finders) {
    const found = find(url)
    if (!found) continue
    hasFollowed = true
    // A pairing URI contains its key, so it is never stored.
    if (!user && kind !== 'pairing') storing = writeCache(GUEST_LINK, { url, at: Date.now() })
    pendingLinks[kind] = found
  }
  openPendingLinks()
}

const openPendingLinks = () =>
  void whenSheetClosed().then(() => whenCanInterrupt(navigateToPending))

function navigateToPending() {
  if (!navigationRef.isReady()) return
  for (const [kind] of finders) {
    const found = pendingLinks[kind]
    delete pendingLinks[kind]
    if (found) open(kind, found)
  }
  if (!pendingShare) return
  navigationRef.navigate('ShareToChat', { shareIntent: pendingShare })
  pendingShare = null
  shareInbox.reset()
}

/** Opens deep links and shared content from other apps. Returns a function to call when the navigator is ready. */
export function useIncomingLinks() {
  useEffect(() => {
    launchUrl().then(
      (url) => url && follow(url),
      () => {}, // The app then opens its first tab.
    )
    const stopLinks = onUrl(follow)
    const stopShares = shareInbox.onShare((share) => {
      pendingShare = share
      openPendingLinks()
    })
    const stopSession = useSession.subscribe(({ user }, before) => {
      if (user && !before.user) void openGuestLink()
    })
    return () => {
      stopSession()
      stopLinks()
      stopShares()
    }
  }, [])

  return openPendingLinks
}
