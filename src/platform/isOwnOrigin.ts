/** Whether a URL is on this machine, where the service is for development. */
export const isThisMachine = (address: string) =>
  /^(localhost|127\.0\.0\.1|\[::1\])$/.test(new URL(address).hostname)

/**
 * Whether a URL has the service's origin: the same scheme, host and port. Accepts HTTP only on this
 * machine.
 */
export function isOwnOrigin(address: string, home: string): boolean {
  try {
    const url = new URL(address)
    const homeUrl = new URL(home)
    const isSafe = url.protocol === 'https:' || (url.protocol === 'http:' && isThisMachine(address))
    return isSafe && url.protocol === homeUrl.protocol && url.host === homeUrl.host
  } catch {
    return false // Not a URL.
  }
}
