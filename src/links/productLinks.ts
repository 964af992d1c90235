import { profileHost, secondWebHost, webHost } from '../platform/settings'
import { type LinkKind, links } from './linkKinds'

/** Returns a pattern for the hosts of these URLs, including their ports. */
const hosts = (...addresses: string[]) => {
  const names = addresses.map((address) => new URL(address).host)
  return `(?:${names.map((name) => name.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')).join('|')})`
}

const site = `https?://(?:www\\.)?${hosts(webHost, secondWebHost)}`
const scannable = `^(?:https?://(?:www\\.)?${hosts(webHost)}|zelvian://)/?`
const linkEnd = '(?:[/?#]|$)'

/** Returns the code from a path on any host. Only for URLs that are known to be product links. */
export const codeOnAnyHost = (kind: LinkKind, text?: string | null): string | null =>
  text?.match(new RegExp(`/${links[kind].word}/(${links[kind].code})`))?.[1] ?? null

/** Returns the code if the text is a product link of this kind. */
export function scannedCode(kind: LinkKind, text: string): string | null {
  const { word, code } = links[kind]
  if (kind !== 'campaign') {
    return text.match(new RegExp(`${scannable}${word}/(${code})${linkEnd}`, 'i'))?.[1] ?? null
  }
  return new RegExp(scannable + word, 'i').test(text) ? extractHongbaoCode(text) : null
}

/** Whether the app opens this link itself. */
export const isOwnLink = (url: string) =>
  new RegExp(`^(?:(?:zelvian|korrimo):|${site}/)`, 'i').test(url)

const decode = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return null
  }
}

const isPairing = (text: string) => /^wc:/i.test(text)

/** Returns a WalletConnect pairing URI: the text itself, its "uri" parameter, or the part after another scheme. */
export function extractWcUri(text?: string | null): string | null {
  const trimmed = text?.trim()
  if (!trimmed) return null
  if (isPairing(trimmed)) return trimmed
  const parameter = trimmed.match(/[?&]uri=([^&]*)/)?.[1]
  const inside = parameter && decode(parameter)
  if (inside && isPairing(inside)) return inside
  const rest = trimmed.replace(/^[a-z][a-z0-9+.-]*:\/\//i, '')
  return isPairing(rest) ? (decode(rest) ?? rest) : null
}

/** Returns the code of a campaign. It is case-sensitive. */
export function extractHongbaoCode(text?: string | null): string | null {
  if (!text || !/hongbao/i.test(text)) return null
  const parameter = text.match(new RegExp(`[?#&]code=(${links.campaign.code})`))?.[1]
  return parameter ?? codeOnAnyHost('campaign', text)
}

export const extractGroupCode = (text?: string | null) =>
  codeOnAnyHost('group', text)?.toUpperCase() ?? null

export const extractLiveCode = (text?: string | null) =>
  codeOnAnyHost('live', text)?.toUpperCase() ?? null

const redPacket = new RegExp(
  `(?:${hosts(webHost)}/|zelvian://)${links.redPacket.word}/(${links.redPacket.code})${linkEnd}`,
  'i',
)

export const extractRpCode = (text?: string | null) =>
  text?.match(redPacket)?.[1]?.toUpperCase() ?? null

const sharedProfile = new RegExp(
  `^(?:https?://(?:www\\.)?${hosts(webHost, secondWebHost, profileHost)}|(?:zelvian|korrimo):/)` +
    `/${links.user.word}/(${links.user.code})${linkEnd}`,
  'i',
)

/** Returns the handle from a profile's link or QR code. */
export const extractHandle = (text?: string | null) =>
  text?.match(sharedProfile)?.[1]?.toLowerCase() ?? null

const previewed = ['live', 'group', 'user'] as const
const pathOf = (kind: LinkKind) => links[kind].word
const previewedLink = new RegExp(`${site}/(${previewed.map(pathOf).join('|')})/(\\w{3,32})`, 'i')
const invitation = new RegExp(`${site}/${links.live.word}/[a-z0-9]{4,16}`, 'i')

export type ProductLink = { url: string; kind: (typeof previewed)[number]; id: string }

/** Returns the first link to a live room, a group or a user. */
export function firstZelvLink(text?: string | null): ProductLink | null {
  const [url, word, id] = text?.match(previewedLink) ?? []
  const kind = previewed.find((kind) => pathOf(kind) === word?.toLowerCase())
  return url && id && kind ? { url, kind, id } : null
}

/** Splits the service's invitation to a live room into its link, which becomes a button, and the rest. */
export function liveInvitation(text: string): { url: string; rest: string } | null {
  const url = text.match(invitation)?.[0]
  return url ? { url, rest: text.replace(url, '').trim() } : null
}
