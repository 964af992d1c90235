/*
 * Runs the version comparison with small version files and different build numbers, and checks
 * which offers result.
 */
import { expect, test } from 'vitest'
import { compareVersion } from './checkForUpdate'

/**
 * Asks for force, so in the rows that use it only the build numbers decide whether `force` comes
 * out true.
 */
const popup = { enabled: true, url: 'https://a.test/new', force: true, title: '2.0' }
const url = 'https://a.test/app'

// With `min` 7, build 7 isn't too old (7 < 7 is false); with `min` 8 it is.
test.each([
  ['an equal build', { url, versionCode: 7, popup }, 7, [false, false, false]],
  ['an older build', { url, versionCode: 8, popup }, 7, [true, true, true]],
  ['a build at the minimum', { url, versionCode: 8, min: 7, popup }, 7, [true, true, false]],
  ['a build below the minimum', { url, versionCode: 8, min: 8, popup }, 7, [true, true, true]],
  ['an unknown build', { url, versionCode: 8, popup }, 0, [true, true, false]],
  ['a file without a number', { url, popup }, 7, [true, false, true]],
  ['a dialog that is off', { url, versionCode: 8, popup: { url } }, 7, [false, true, false]],
])('%s', (_, android, build, [hasUpdate, hasNewer, force]) => {
  expect(compareVersion({ android }, build)).toMatchObject({ hasUpdate, hasNewer, force })
})

// The popup has its own link, but `android.url` is required first.
test('a file without a download offers nothing', () => {
  expect(compareVersion({ android: { versionCode: 8, popup } }, 7)).toBeNull()
})
