const REFUSED = /^(javascript|data|vbscript|file|content|intent|blob|about|filesystem)$/

/**
 * Throws for invalid URLs, for schemes that run code or access the device, and for a user name before the
 * host, which people could mistake for the site.
 */
export function assertSafeUrl(url: string): void {
  const { protocol, username } = new URL(url)
  const scheme = protocol.slice(0, -1).toLowerCase()
  if (REFUSED.test(scheme)) throw new Error(`refused to open a ${scheme} address`)
  if (username) throw new Error('Expected a URL without a user name')
}
