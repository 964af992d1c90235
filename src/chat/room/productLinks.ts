import { secondWebHost, webHost } from '../../platform/settings'

const hosts = [webHost, secondWebHost]
  .map((address) => new URL(address).host.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))
  .join('|')
const site = `https?://(?:www\\.)?(?:${hosts})`

const link = new RegExp(`${site}/(live|g|u)/(\\w{3,32})`, 'i')
const liveLink = new RegExp(`${site}/live/[a-z0-9]{4,16}`, 'i')

const KINDS = { live: 'live', g: 'group', u: 'user' } as const

export type ProductLink = { url: string; kind: 'live' | 'group' | 'user'; id: string }

/** The first link to a live room, a group or a person. */
export function firstZelvLink(text?: string | null): ProductLink | null {
  const [url, path = '', id] = text?.match(link) ?? []
  if (!url || !id) return null
  return { url, kind: KINDS[path.toLowerCase() as keyof typeof KINDS], id }
}

/** A line of the service may invite into a live room; its link becomes a button. */
export function liveInvitation(text: string): { url: string; rest: string } | null {
  const url = text.match(liveLink)?.[0]
  return url ? { url, rest: text.replace(url, '').trim() } : null
}
