const REFUSED = /^(javascript|data|vbscript|file|content|intent|blob|about|filesystem)$/

/** Fails for text that is no address, and for schemes that run code or reach into the device. */
export function assertSafeUrl(url: string): void {
  const { protocol } = new URL(url)
  const scheme = protocol.slice(0, -1).toLowerCase()
  if (REFUSED.test(scheme)) throw new Error(`refused to open a ${scheme} address`)
}
