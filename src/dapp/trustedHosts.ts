import { normHost } from '../links/siteNames'
import { readCache, writeCache } from '../platform/cache'
import { webHost } from '../platform/settings'
import { isTrustedHost } from '../wallet/config/clientConfig'
import { dappHost } from './catalogue'

const KEY = 'vx_dapp_trusted_hosts_v1'

/** The service's list. Null until loaded. */
let serviceHosts: string[] | null = null

function normalize(list: unknown): string[] {
  if (!Array.isArray(list)) return []
  return list
    .map((host) =>
      String(host ?? '')
        .trim()
        .toLowerCase(),
    )
    .filter(Boolean)
}

/** Restores the stored list, unless a newer one has already been loaded. */
export async function hydrateTrustedHosts() {
  const stored = await readCache(KEY)
  if (stored && serviceHosts === null) serviceHosts = normalize(stored)
}

export function setTrustedHosts(list: unknown) {
  serviceHosts = list === null ? null : normalize(list)
  if (serviceHosts) void writeCache(KEY, serviceHosts)
}

/** Returns the hosts whose pages may use the wallet without an extra warning. */
function getTrustedHosts(): string[] {
  return [...new Set([new URL(webHost).host, ...(serviceHosts ?? [])])]
}

/** Whether a page belongs to the trusted sites or their subdomains. Others could be phishing sites. */
export function isTrustedDapp(url: string): boolean {
  // Without HTTPS, anybody on the network could modify the page. Only the local service may use HTTP.
  if (/^http:/i.test(url) && !webHost.startsWith('http:')) return false
  const host = dappHost(url).toLowerCase()
  return (
    isTrustedHost(host) ||
    getTrustedHosts().some((trusted) => host === trusted || host.endsWith(`.${trusted}`))
  )
}

/** Returns the host of a web page, or an empty string for other addresses. */
export function originHostOf(url: string): string {
  try {
    const { protocol, host } = new URL(url)
    return protocol === 'https:' || protocol === 'http:' ? normHost(host) : ''
  } catch {
    return ''
  }
}

/**
 * Returns the key of a site's stored connection. With HTTP, it starts with the scheme, because that is
 * a different site.
 */
export function connectionKeyOf(url: string): string {
  const host = originHostOf(url)
  return host && /^http:/i.test(url) ? `http://${host}` : host
}
