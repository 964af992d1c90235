import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const free =
  /^(MIT|ISC|0BSD|BSD-[23]-Clause|Apache-2\.0|MPL-2\.0|OFL-1\.1|BlueOak-1\.0\.0|Unlicense|CC0-1\.0|CC-BY-4\.0|Python-2\.0)$/

/** Supports expressions such as "(MIT OR Apache-2.0)", where one free licence is enough. */
const isFree = (licence: string) =>
  licence
    .replace(/[()]/g, '')
    .split(' AND ')
    .every((part) => part.split(' OR ').some((name) => free.test(name)))

test('all packages in the app have a free licence', () => {
  const { packages } = JSON.parse(readFileSync('package-lock.json', 'utf8')) as {
    packages: Record<string, { dev?: boolean; license?: string }>
  }
  const restricted = Object.entries(packages).filter(
    ([path, { dev, license = 'none' }]) => path && !dev && !isFree(license),
  )
  // README.md mentions the restrictions of this package.
  const known = /^node_modules\/@silencelaboratories\/dkls-wasm-ll-(node|web)$/
  expect(restricted.map(([path]) => path).filter((path) => !known.test(path))).toEqual([])
})
