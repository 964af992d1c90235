import { useEffect } from 'react'
import { useSession } from '../account/session'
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
import { launchUrl, onUrl } from '../platform/links'
import { shareInbox } from '../platform/shareIntent'
import type { ShareIntent } from '../platform/shareIntent.types'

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
  if (kind === 'pairing') navigationRef.navigate('WalletConnect', { uri: found })
  else links[kind].open(navigationRef, found)
}

/** What arrived before the navigator was there: the latest of each kind. */
const waiting: { [kind in Kind]?: string } = {}
let waitingShare: ShareIntent | null = null

function follow(url: string) {
  const { user, openOnboarding } = useSession.getState()
  if (!user && url.endsWith('?join')) openOnboarding('create')
  for (const [kind, find] of finders) {
    const found = find(url)
    if (!found) continue
    if (navigationRef.isReady()) open(kind, found)
    else waiting[kind] = found
  }
}

function openShare(shareIntent: ShareIntent) {
  navigationRef.navigate('ShareToChat', { shareIntent })
  shareInbox.reset()
}

function openWaiting() {
  for (const [kind] of finders) {
    const found = waiting[kind]
    delete waiting[kind]
    if (found) open(kind, found)
  }
  const share = waitingShare
  waitingShare = null
  if (share) openShare(share)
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
      if (navigationRef.isReady()) openShare(share)
      else waitingShare = share
    })
    return () => {
      stopLinks()
      stopShares()
    }
  }, [])

  return openWaiting
}
