/** Calls the listener when a browser is back online. Phones tell only native modules. */
export function onOnline(listener: () => void): void {
  if ('addEventListener' in globalThis) globalThis.addEventListener('online', listener)
}
