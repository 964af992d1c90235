import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const free =
  /^(MIT|ISC|0BSD|BSD-[23]-Clause|Apache-2\.0|MPL-2\.0|OFL-1\.1|BlueOak-1\.0\.0|Unlicense|CC0-1\.0|CC-BY-4\.0|Python-2\.0)$/

/** Such as "(MIT OR Apache-2.0)", where one is enough. */
const isFree = (licence: string) =>
  licence
    .replace(/[()]/g, '')
    .split(' AND ')
    .every((part) => part.split(' OR ').some((one) => free.test(one)))

test('all that the app is made of may be used, changed and sold by anybody', () => {
  const { packages } = JSON.parse(readFileSync('package-lock.json', 'utf8')) as {
    packages: Record<string, { dev?: boolean; license?: string }>
  }
  const bound = Object.entries(packages).filter(
    ([path, { dev, license = 'none' }]) => path && !dev && !isFree(license),
  )
  // README.md names this one and what it forbids.
  const known = /^node_modules\/@silencelaboratories\/dkls-wasm-ll-(node|web)$/
  expect(bound.map(([path]) => path).filter((path) => !known.test(path))).toEqual([])
})
