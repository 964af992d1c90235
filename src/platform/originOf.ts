/** Returns the origin of a URL. Empty for invalid URLs and for documents without an origin. */
export function originOf(url: string): string {
  try {
    const { origin } = new URL(url)
    return origin === 'null' ? '' : origin
  } catch {
    return ''
  }
}
