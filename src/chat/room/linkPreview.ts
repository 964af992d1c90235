/*
 * Turns a link into the app into a title, a subtitle and, where there is one, a picture or person.
 * The hook looks in a cache that the whole app shares; on a miss it starts a request, or joins the
 * one already running for that key. The answer goes into the cache first and then into the state
 * of the component, which makes it render again.
 */
import { useEffect, useState } from 'react'
import { Im } from '../../api/im'
import { Live } from '../../api/live'
import { Social, type UserBrief } from '../../api/social'
import { fmtT, useT } from '../../i18n/i18n'
import type { ProductLink } from '../../links/productLinks'
import { membersText } from './membersText'

type LinkPreview = {
  title: string
  sub: string
  live?: boolean
  avatarUrl?: string | null
  person?: UserBrief
}

type T = (text: string) => string

/** Loaded once while the app runs. Null: the link has no preview. */
const previews = new Map<string, LinkPreview | null>()
/**
 * Requests under way, by the same key as the previews, so that several messages with one link wait
 * for a single answer.
 */
const pending = new Map<string, Promise<LinkPreview | null>>()

/**
 * Codes of rooms and groups are sent in capitals and handles in small letters, however the link
 * was typed. Whatever the service does not find gives null.
 */
async function fetchPreview({ kind, id }: ProductLink, t: T): Promise<LinkPreview | null> {
  if (kind === 'live') {
    const { room, online = 0 } = await Live.detail(id.toUpperCase())
    if (!room) return null
    const live = room.status === 'live'
    const sub = live ? fmtT(t('{n} 人在听'), { n: online }) : t('直播已结束')
    return { title: room.title, sub, live }
  }
  if (kind === 'group') {
    const { group } = await Im.groupByCode(id.toUpperCase())
    if (!group) return null
    const { title, memberCount, avatarUrl } = group
    return { title: title || t('群聊'), sub: membersText(t, memberCount), avatarUrl }
  }
  const { profile } = await Social.getProfile(id.toLowerCase())
  if (!profile) return null
  const handle = `@${profile.handle}`
  return { title: profile.displayName || handle, sub: handle, person: profile }
}

/**
 * Never rejects: a failure is stored as null too, so the same link is not requested again while
 * the app runs.
 */
function loadOnce(key: string, link: ProductLink, t: T): Promise<LinkPreview | null> {
  const request = pending.get(key)
  if (request) return request
  const pendingPreview = fetchPreview(link, t)
    .catch(() => null) // shown without a preview
    .then((preview) => {
      previews.set(key, preview)
      pending.delete(key)
      return preview
    })
  // The handlers above run later, even for an instant answer, so this entry is in place before
  // they delete it.
  pending.set(key, pendingPreview)
  return pendingPreview
}

/** Returns the preview of a link into the app, or null until it has loaded. */
export function useLinkPreview(link: ProductLink): LinkPreview | null {
  const t = useT()
  // Links that differ only in case share one entry: /g/AbC1 and /g/abc1 both give "group:abc1".
  const key = `${link.kind}:${link.id.toLowerCase()}`
  const [found, setFound] = useState<{ key: string; preview: LinkPreview | null }>()

  useEffect(() => {
    if (previews.has(key)) return
    let shown = true
    void loadOnce(key, link, t).then((preview) => shown && setFound({ key, preview }))
    // An answer that arrives after the link has changed or the component has gone still fills the
    // cache, but no longer sets state.
    return () => {
      shown = false
    }
  }, [key])

  // State left from a previous link has another key and is ignored, so an old preview never
  // appears under a new link.
  return previews.get(key) ?? (found?.key === key ? found.preview : null)
}
