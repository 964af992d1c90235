/** Defines a global that the page or another wallet may replace. */
export function expose(name: string, value: unknown) {
  try {
    Object.defineProperty(window, name, { configurable: true, writable: true, value })
  } catch {
    Object.assign(window, { [name]: value })
  }
}
