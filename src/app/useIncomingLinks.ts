import { useEffect } from 'react'
import {
  extractGroupCode,
  extractHongbaoCode,
  extractLiveCode,
  extractRpCode,
  extractWcUri,
} from '../links/findLinks'
import { navigationRef } from '../navigation/navigationRef'
import { launchUrl, onUrl } from '../platform/links'
import { shareInbox } from '../platform/shareIntent'
import type { ShareIntent } from '../platform/shareIntent.types'

type Kind = 'pairing' | 'campaign' | 'group' | 'live' | 'redPacket'

/** One address may hold several links; they open in this order. */
const links: { kind: Kind; find: (url: string) => string | null; open: (found: string) => void }[] =
  [
    {
      kind: 'pairing',
      find: extractWcUri,
      open: (uri) => navigationRef.navigate('WalletConnect', { uri }),
    },
    {
      kind: 'campaign',
      find: extractHongbaoCode,
      open: (code) => navigationRef.navigate('ClaimHongbao', { code }),
    },
    {
      kind: 'group',
      find: extractGroupCode,
      open: (code) => navigationRef.navigate('GroupDiscover', { code }),
    },
    {
      kind: 'live',
      find: extractLiveCode,
      open: (code) => navigationRef.navigate('LiveRoom', { code }),
    },
    {
      kind: 'redPacket',
      find: extractRpCode,
      open: (code) => navigationRef.navigate('RpOpenByCode', { code }),
    },
  ]

/** What arrived before the navigator was there: the latest of each kind. */
const waiting: { [kind in Kind]?: string } = {}
let waitingShare: ShareIntent | null = null

function follow(url: string) {
  for (const { kind, find, open } of links) {
    const found = find(url)
    if (!found) continue
    if (navigationRef.isReady()) open(found)
    else waiting[kind] = found
  }
}

function openShare(shareIntent: ShareIntent) {
  navigationRef.navigate('ShareToChat', { shareIntent })
  shareInbox.reset()
}

function openWaiting() {
  for (const { kind, open } of links) {
    const found = waiting[kind]
    delete waiting[kind]
    if (found) open(found)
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
