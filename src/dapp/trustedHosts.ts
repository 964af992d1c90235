import { normHost } from '../links/siteNames'
import { readCache, writeCache } from '../platform/cache'
import { webHost } from '../platform/settings'
import { isTrustedHost } from '../wallet/config/clientConfig'
import { dappHost } from './catalogue'

const KEY = 'vx_dapp_trusted_hosts_v1'

/** What the service named; null until a list has arrived or was restored. */
let named: string[] | null = null

function tidy(list: unknown): string[] {
  if (!Array.isArray(list)) return []
  return list
    .map((host) =>
      String(host ?? '')
        .trim()
        .toLowerCase(),
    )
    .filter(Boolean)
}

/** Restores the stored list, unless a newer one has already arrived. */
export async function hydrateTrustedHosts() {
  const stored = await readCache(KEY)
  if (stored && named === null) named = tidy(stored)
}

export function setTrustedHosts(list: unknown) {
  named = list === null ? null : tidy(list)
  if (named) void writeCache(KEY, named)
}

/** The hosts whose pages may use the wallet without an extra warning. */
function getTrustedHosts(): string[] {
  return [...new Set([new URL(webHost).host, ...(named ?? [])])]
}

/** Whether a page belongs to a trusted host or to a subdomain of one. */
export function isTrustedDapp(url: string): boolean {
  // Anybody on the way can speak for a page without https; only the local service has none itself.
  if (/^http:/i.test(url) && !webHost.startsWith('http:')) return false
  const host = dappHost(url).toLowerCase()
  return (
    isTrustedHost(host) ||
    getTrustedHosts().some((trusted) => host === trusted || host.endsWith(`.${trusted}`))
  )
}

/** Host of a web page; empty for every other kind of address. */
export function originHostOf(url: string): string {
  try {
    const { protocol, host } = new URL(url)
    return protocol === 'https:' || protocol === 'http:' ? normHost(host) : ''
  } catch {
    return ''
  }
}

/** Under what a site's connection is kept. Without https it is another site, and says so. */
export function connectionKeyOf(url: string): string {
  const host = originHostOf(url)
  return host && /^http:/i.test(url) ? `http://${host}` : host
}
