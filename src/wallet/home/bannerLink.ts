/*
 * Turns a banner's link type and value into a web address to open or a route to navigate to, or
 * null if neither fits.
 */
import type { HomeBanner } from '../../api/account'

/** Target of a banner. */
type BannerTarget =
  | { kind: 'dapp'; url: string }
  | { kind: 'external'; url: string }
  | { kind: 'route'; route: string; params?: Record<string, unknown> }

function isWebAddress(text: string): boolean {
  try {
    // `new URL` throws on text without a scheme, which counts as no web address.
    return /^https?:$/.test(new URL(text).protocol)
  } catch {
    return false
  }
}

/**
 * Arrays are objects to `typeof`, so they are excluded explicitly.
 */
const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

function fromJson(text: string): BannerTarget | null {
  try {
    const { screen, params } = JSON.parse(text)
    // `params` may be absent, but null or an array makes the link invalid.
    if (typeof screen !== 'string' || !(params === undefined || isRecord(params))) return null
    return { kind: 'route', route: screen, params }
  } catch {
    return null
  }
}

/** Parses the service's link of a banner. Returns null if it is invalid. */
export function bannerTarget({ linkType, linkValue }: HomeBanner): BannerTarget | null {
  const value = String(linkValue ?? '').trim()
  if (!value) return null
  if (linkType === 'dapp' || linkType === 'external') {
    return isWebAddress(value) ? { kind: linkType, url: value } : null
  }
  if (linkType !== 'internal') return null
  if (value === 'market') return { kind: 'route', route: 'Tabs', params: { screen: 'market' } }
  if (value === 'swap') {
    const params = { seg: 'swap', _ts: Date.now() }
    return { kind: 'route', route: 'Tabs', params: { screen: 'trade', params } }
  }
  if (value.startsWith('{')) return fromJson(value)
  // `Tabs/market` becomes route `Tabs` with the nested screen `market`. Without a slash there are
  // no params, and anything after a second slash is ignored.
  const [route = '', nested] = value.split('/')
  return { kind: 'route', route, params: nested ? { screen: nested } : undefined }
}
