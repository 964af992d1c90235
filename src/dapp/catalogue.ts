import { Dapps, type ListedDapp } from '../api/account'
import { normHost } from '../links/siteNames'
import { webHost } from '../platform/settings'
import { DEFAULT_CLIENT_CONFIG } from '../wallet/config/defaults'
import { DAPPS, type DappEntry } from './builtIn'

/** The order of the sections unless the service names another. */
export const DAPP_CATEGORIES: readonly string[] = DEFAULT_CLIENT_CONFIG.dappCategories

/** The service's list, once it has given one. */
let listed: DappEntry[] | null = null
let fetchStarted = false

const entryOf = ({ id, category, chains, ...dapp }: ListedDapp): DappEntry => ({
  slogan: '',
  sloganEn: '',
  ...dapp,
  id: String(id),
  category: category === '交易' ? 'DEX' : (category ?? ''), // not shown
  chains: Array.isArray(chains) ? chains : [],
})

/** The service's catalogue; null when it gives none, and then the app keeps what it has. */
export async function fetchDapps(): Promise<DappEntry[] | null> {
  try {
    const { list = [] } = await Dapps.list()
    const entries = list.filter(({ name, url }) => !!name && !!url).map(entryOf)
    if (!entries.length) return null
    listed = entries
    return entries
  } catch {
    return null
  }
}

/** The best catalogue at hand. The first call asks the service for its own. */
export function dappCatalog(): readonly DappEntry[] {
  if (!fetchStarted) {
    fetchStarted = true
    void fetchDapps()
  }
  return listed ?? DAPPS
}

function parsed(url: string): URL | null {
  try {
    return new URL(url)
  } catch {
    return null
  }
}

/** The host by which people know a site, with its port; text that is no address stays as it is. */
export function dappHost(url: string): string {
  const host = parsed(url)?.host
  return host === undefined ? url : normHost(host)
}

/** What tells two pages of one site apart; empty for its first page. */
export function pathOf(url: string): string {
  const { pathname = '/', search = '', hash = '' } = parsed(url) ?? {}
  const path = pathname + search + hash
  return path === '/' ? '' : path
}

/** Where a site's icon may be found, best place first. */
export function faviconSources(url: string): string[] {
  const host = dappHost(url)
  const site = parsed(url)
  return [
    dappFavicon(url),
    // Public services that have the icon of any site.
    `https://icons.duckduckgo.com/ip3/${host}.ico`,
    `https://www.google.com/s2/favicons?domain=${host}&sz=128`,
    site && `${site.origin}/favicon.ico`,
  ].filter((source) => !!source) as string[]
}

/** A site's icon as the service knows it. */
export const dappFavicon = (url: string) =>
  `${webHost}/api/v1/logo/dapp?url=${encodeURIComponent(dappHost(url))}&img=1`

const SCHEME = /^https?:\/\//i

/** Whether typed text names a page rather than something to search for. */
export function isWebAddress(text: string): boolean {
  return SCHEME.test(text) || /^\S*\.[a-z]{2,}(\/|$)/i.test(text.trim())
}

/** The address to open for typed text that is a web address. */
export function asWebAddress(text: string): string {
  const address = text.trim()
  return SCHEME.test(address) ? address : `https://${address}`
}
