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
import { askToConfirm } from '../ui/dialogs'
import { addKnownHost, isKnownHost } from './knownHosts'

type Kind = 'pairing' | LinkKind

/** One address may hold several links; they open in this order. */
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
    // A room that has ended, or never was, says so itself. Without an answer it may be live.
    if (error instanceof ApiError && [404, 410].includes(error.status)) return enter()
  }
  const host = room?.hostName && fmtT(translated('{name} 正在直播'), { name: room.hostName })
  const question = [room?.title, host, translated('房间里的人会看到你进来。')]
  const words = question.filter(Boolean).join('\n')
  if (!(await askToConfirm(translated('进入直播间'), words, translated('进入', '加入')))) return
  enter()
  if (room) await addKnownHost(userId, room.hostUserId)
}

/** What arrived before the navigator was there, or while a recovery code showed: the latest of each kind. */
const pendingLinks: { [kind in Kind]?: string } = {}
let pendingShare: ShareIntent | null = null

/** The last link that a guest came with: signing up may take them through their mail, and a restart. */
const GUEST_LINK = 'guest_link'
let hasFollowed = false
let keeping: Promise<void> | undefined

async function goOnAfterSignIn() {
  await keeping
  const kept = await readCache<{ url: string; at: number }>(GUEST_LINK)
  if (!kept) return
  await dropCache(GUEST_LINK)
  if (!hasFollowed && Date.now() - kept.at < DAY) follow(kept.url)
}

function follow(url: string) {
  const { user, openOnboarding } = useSession.getState()
  if (!user && url.endsWith('?join')) openOnboarding('create', extractHandle(url))
  for (const [kind, find] of finders) {
    const found = find(url)
    if (!found) continue
    hasFollowed = true
    // The address of a pairing holds its key.
    if (!user && kind !== 'pairing') keeping = writeCache(GUEST_LINK, { url, at: Date.now() })
    pendingLinks[kind] = found
  }
  openWaiting()
}

const openWaiting = () => void whenCanInterrupt(openNow)

function openNow() {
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

/** Follows links and shared content from outside. Answers what to call once the navigator is ready. */
export function useIncomingLinks() {
  useEffect(() => {
    launchUrl().then(
      (url) => url && follow(url),
      () => {}, // the app then opens on its first tab
    )
    const stopLinks = onUrl(follow)
    const stopShares = shareInbox.onShare((share) => {
      pendingShare = share
      openWaiting()
    })
    const stopSession = useSession.subscribe(({ user }, before) => {
      if (user && !before.user) void goOnAfterSignIn()
    })
    return () => {
      stopSession()
      stopLinks()
      stopShares()
    }
  }, [])

  return openWaiting
}
