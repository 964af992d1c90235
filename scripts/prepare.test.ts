/*
 * Makes three small builds in a row and lets keepLastBuild carry files from each to the next, to
 * check that a file outlives its own build by exactly one.
 */
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { keepLastBuild } from './prepare.js'

test('a build keeps the files of the one before, but none of earlier builds', () => {
  const folder = mkdtempSync(join(tmpdir(), 'zelvian-builds-'))
  const build = (number: number) => {
    const next = join(folder, String(number))
    mkdirSync(join(next, 'static'), { recursive: true })
    writeFileSync(join(next, 'index.html'), '')
    writeFileSync(join(next, 'static', `send-${number}.js`), '')
    // Build 1 has no predecessor, so nothing is copied. Build 3 omits send-1.js because build 2
    // lists it as kept.
    keepLastBuild(join(folder, String(number - 1)), next)
    return readdirSync(join(next, 'static'))
  }
  expect([1, 2, 3].map(build)).toEqual([
    ['send-1.js'],
    ['send-1.js', 'send-2.js'],
    ['send-2.js', 'send-3.js'],
  ])
  rmSync(folder, { recursive: true })
})
