/**
 * Adds functions that the key pages and their packages need and the oldest supported web views lack
 * (`oldestWebViews` in vite.config.ts). Import it before everything else.
 */
function add(owner: object, methods: Record<string, unknown>) {
  for (const [name, value] of Object.entries(methods)) {
    // `in` also finds inherited names, so an existing function stays in place.
    if (!(name in owner)) {
      // Properties defined this way aren't enumerable, so a `for...in` loop over an array doesn't
      // list the added methods.
      Object.defineProperty(owner, name, { value, configurable: true, writable: true })
    }
  }
}

function copyOf(value: unknown): unknown {
  // Has to come before the general object case, which would turn bytes into a plain object with
  // the keys "0", "1" and so on.
  if (value instanceof Uint8Array) return value.slice()
  if (Array.isArray(value)) return value.map(copyOf)
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, copyOf(part)]))
}

type List = { length: number; slice(): unknown[]; [index: number]: unknown }

const lists = {
  at(this: List, index: number) {
    // With three items, -1 reads index 2, and -4 reads index -1, which is undefined.
    return this[index < 0 ? this.length + index : index]
  },
  findLast(this: List, matches: (value: unknown, index: number) => unknown) {
    for (let index = this.length - 1; index >= 0; index--) {
      if (matches(this[index], index)) return this[index]
    }
    return undefined
  },
  toReversed(this: List) {
    return this.slice().reverse()
  },
  toSorted(this: List, compare?: (first: unknown, second: unknown) => number) {
    // Arrays and typed arrays each use their own `sort`: without `compare`, [10, 9] stays as it is
    // in an array but becomes 9, 10 in bytes.
    return this.slice().sort(compare)
  },
}

add(Array.prototype, lists)
add(Object.getPrototypeOf(Uint8Array.prototype), lists)
add(Object, {
  hasOwn: (owner: object, name: string) =>
    Object.getOwnPropertyDescriptor(owner, name) !== undefined,
})
add(globalThis, { structuredClone: copyOf })
add(AbortSignal, {
  timeout(ms: number) {
    const stop = new AbortController()
    setTimeout(() => stop.abort(), ms)
    return stop.signal
  },
})
add(AbortSignal.prototype, {
  throwIfAborted(this: AbortSignal) {
    if (this.aborted) throw new DOMException('Aborted', 'AbortError')
  },
})
