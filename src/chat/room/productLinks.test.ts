/*
 * Checks which links are recognised inside a text and what is taken from them. The host comes from
 * the settings, so the cases hold for whichever one is configured.
 */
import { expect, test } from 'vitest'
import { webHost } from '../../platform/settings'
import { firstZelvLink, liveInvitation } from './productLinks'

const host = webHost.replace(/^https?:\/\//, '')

test.each([
  [`see https://${host}/g/AbC1 and https://${host}/u/ann`, ['group', 'AbC1']],
  [`HTTP://WWW.${host.toUpperCase()}/LIVE/room12, now`, ['live', 'room12']],
  [`http://${host}/u/${'a'.repeat(40)}`, ['user', 'a'.repeat(32)]],
  [`http://${host}/g/ab`, null],
  [`http://${host}.example.com/g/abcd`, null],
  ['http://example.com/g/abcd', null],
  [null, null],
])('%s', (text, found) => {
  const link = firstZelvLink(text)
  expect(link && [link.kind, link.id]).toEqual(found)
})

// An invitation needs a code of at least four characters, so "abc" gives null.
test('the link of an invitation leaves the words around it', () => {
  const url = `https://${host}/live/abcd`
  expect(liveInvitation(`Ann is live ${url}`)).toEqual({ url, rest: 'Ann is live' })
  expect(liveInvitation(`Ann is live https://${host}/live/abc`)).toBeNull()
})
