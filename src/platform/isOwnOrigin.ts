/** Whether an address is of the machine itself, where a service is for trying things out. */
export const isThisMachine = (address: string) =>
  /^(localhost|127\.0\.0\.1|\[::1\])$/.test(new URL(address).hostname)

/**
 * Whether an address lies on the service's own origin: same scheme, host and port. Plain http counts
 * only on this machine.
 */
export function isOwnOrigin(address: string, home: string): boolean {
  try {
    const url = new URL(address)
    const own = new URL(home)
    const isSafe = url.protocol === 'https:' || (url.protocol === 'http:' && isThisMachine(address))
    return isSafe && url.protocol === own.protocol && url.host === own.host
  } catch {
    return false // no address at all
  }
}
