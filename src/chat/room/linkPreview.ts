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

/** Loads each link once while the app runs. Null: there is no preview. */
const known = new Map<string, LinkPreview | null>()
const running = new Map<string, Promise<LinkPreview | null>>()

async function ask({ kind, id }: ProductLink, t: T): Promise<LinkPreview | null> {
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

function lookUp(key: string, link: ProductLink, t: T): Promise<LinkPreview | null> {
  const asked = running.get(key)
  if (asked) return asked
  const answer = ask(link, t)
    .catch(() => null) // shown without a preview
    .then((preview) => {
      known.set(key, preview)
      running.delete(key)
      return preview
    })
  running.set(key, answer)
  return answer
}

/** Returns the preview of a link into the app, or null until it has loaded. */
export function useLinkPreview(link: ProductLink): LinkPreview | null {
  const t = useT()
  const key = `${link.kind}:${link.id.toLowerCase()}`
  const [found, setFound] = useState<{ key: string; preview: LinkPreview | null }>()

  useEffect(() => {
    if (known.has(key)) return
    let shown = true
    void lookUp(key, link, t).then((preview) => shown && setFound({ key, preview }))
    return () => {
      shown = false
    }
  }, [key])

  return known.get(key) ?? (found?.key === key ? found.preview : null)
}
