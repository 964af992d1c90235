import { Dapps, type ListedDapp } from '../api/account'
import { normHost } from '../links/siteNames'
import { webHost } from '../platform/settings'
import { DEFAULT_CLIENT_CONFIG } from '../wallet/config/defaults'
import { DAPPS, type DappEntry } from './builtIn'

/** Default order of the categories. */
export const DAPP_CATEGORIES: readonly string[] = DEFAULT_CLIENT_CONFIG.dappCategories

/** The service's list. Null until it has loaded. */
let serviceDapps: DappEntry[] | null = null
let fetchStarted = false

const entryOf = ({ id, category, chains, ...dapp }: ListedDapp): DappEntry => ({
  ...dapp,
  slogan: dapp.slogan ?? '',
  sloganEn: dapp.sloganEn ?? '',
  id: String(id),
  category: category === '交易' ? 'DEX' : (category ?? ''), // not shown
  chains: Array.isArray(chains) ? chains : [],
})

/** Loads the service's list. Returns null if that fails or the list is empty. */
export async function fetchDapps(): Promise<DappEntry[] | null> {
  try {
    const { list = [] } = await Dapps.list()
    const entries = list.filter(({ name, url }) => !!name && !!url).map(entryOf)
    if (!entries.length) return null
    serviceDapps = entries
    return entries
  } catch {
    return null
  }
}

/** Returns the service's list, or the built-in one until it has loaded. The first call loads it. */
export function dappCatalog(): readonly DappEntry[] {
  if (!fetchStarted) {
    fetchStarted = true
    void fetchDapps()
  }
  return serviceDapps ?? DAPPS
}

function parsed(url: string): URL | null {
  try {
    return new URL(url)
  } catch {
    return null
  }
}

/** Returns the host without "www.", with its port. Returns other texts unchanged. */
export function dappHost(url: string): string {
  const host = parsed(url)?.host
  return host === undefined ? url : normHost(host)
}

/** Returns path, query and fragment, or an empty string for the home page. */
export function pathOf(url: string): string {
  const { pathname = '/', search = '', hash = '' } = parsed(url) ?? {}
  const path = pathname + search + hash
  return path === '/' ? '' : path
}

/** Returns possible addresses of a site's icon, best ones first. */
export function faviconSources(url: string): string[] {
  const host = dappHost(url)
  const site = parsed(url)
  return [
    dappFavicon(url),
    // public services with icons of all sites
    `https://icons.duckduckgo.com/ip3/${host}.ico`,
    `https://www.google.com/s2/favicons?domain=${host}&sz=128`,
    site && `${site.origin}/favicon.ico`,
  ].filter((source) => !!source) as string[]
}

/** Returns the address of the service's icon for a site. */
export const dappFavicon = (url: string) =>
  `${webHost}/api/v1/logo/dapp?url=${encodeURIComponent(dappHost(url))}&img=1`

const SCHEME = /^https?:\/\//i

/** Whether the user typed a web address and not a search term. */
export function isWebAddress(text: string): boolean {
  return SCHEME.test(text) || /^\S*\.[a-z]{2,}(\/|$)/i.test(text.trim())
}

/** Adds "https://" if necessary. */
export function asWebAddress(text: string): string {
  const address = text.trim()
  return SCHEME.test(address) ? address : `https://${address}`
}
