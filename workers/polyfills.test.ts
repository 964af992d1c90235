/*
 * Runs each use with the built-in functions, deletes those functions, imports the polyfills and
 * runs the same uses again, so the two result lists can be compared.
 */
import { expect, test } from 'vitest'

const typed = () => Uint8Array.of(3, 1, 2)
const uses: [owner: object, name: string, use: () => unknown][] = [
  [Array.prototype, 'findLast', () => [1, 2, 3].findLast((figure) => figure < 3)],
  [Array.prototype, 'toReversed', () => [1, 2].toReversed()],
  [Array.prototype, 'toSorted', () => [3, 1, 2].toSorted((a, b) => b - a)],
  [Object.getPrototypeOf(Uint8Array.prototype), 'toSorted', () => [...typed().toSorted()]],
  [
    Object,
    'hasOwn',
    () => [Object.hasOwn({ own: undefined }, 'own'), Object.hasOwn({}, 'toString')],
  ],
  [
    globalThis,
    'structuredClone',
    () => structuredClone({ list: [{ bytes: typed() }], none: null }),
  ],
]

test('polyfills return the same as the built-in functions', async () => {
  const results = () => uses.map(([, name, use]) => [name, use()])
  const expected = results()
  for (const [owner, name] of uses) Reflect.deleteProperty(owner, name)
  // A static import would run before the deletion, when `add` still finds the built-in names and
  // skips them.
  await import('./polyfills')
  expect(results()).toEqual(expected)
})
