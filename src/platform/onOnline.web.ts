/** Calls the listener when the device is online again. */
export function onOnline(listener: () => void): void {
  if ('addEventListener' in globalThis) globalThis.addEventListener('online', listener)
}
