/** What the device list shows for a sign-in, read from the browser's or app's own description. */
export function describeDevice(userAgent = ''): { name: string; platform: string } {
  const system = /Android/.test(userAgent)
    ? 'Android'
    : /iPhone|iPad|CFNetwork/.test(userAgent)
      ? 'iOS'
      : /Windows/.test(userAgent)
        ? 'Windows'
        : /Mac OS X/.test(userAgent)
          ? 'macOS'
          : /Linux/.test(userAgent)
            ? 'Linux'
            : ''
  const browser = /Edg\//.test(userAgent)
    ? 'Edge'
    : /Firefox\//.test(userAgent)
      ? 'Firefox'
      : /Chrom(e|ium)\//.test(userAgent)
        ? 'Chrome'
        : /Safari\//.test(userAgent)
          ? 'Safari'
          : 'Zelvian'
  return { name: browser, platform: system }
}
