import { webHost } from '../platform/settings'

const literally = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

/** The product's web host as it stands in its links, port included. */
export const linkHost = literally(new URL(webHost).host)

const decode = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return null
  }
}

const isPairing = (text: string) => /^wc:/i.test(text)

/** A WalletConnect pairing address: bare, in a "uri" parameter, or behind another scheme. */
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

/** A campaign's code, in the letter case of its link. */
export function extractHongbaoCode(text?: string | null): string | null {
  if (!text || !/hongbao/i.test(text)) return null
  const found =
    text.match(/[?#&]code=([A-Za-z0-9]{4,16})/) ?? text.match(/\/hongbao\/([A-Za-z0-9]{4,16})/)
  return found?.[1] ?? null
}

const upper = (found: RegExpMatchArray | null | undefined) => found?.[1]?.toUpperCase() ?? null

export const extractGroupCode = (text?: string | null) =>
  upper(text?.match(/\/g\/([A-Za-z0-9]{4,16})/))

export const extractLiveCode = (text?: string | null) =>
  upper(text?.match(/\/live\/([A-Za-z0-9]{6,12})/))

const redPacket = new RegExp(`(?:${linkHost}/|zelvian://)rp/([a-z0-9]{6,12})(?:[/?#]|$)`, 'i')

export const extractRpCode = (text?: string | null) => upper(text?.match(redPacket))
