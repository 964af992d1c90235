/*
 * Checks how typed names and addresses become DApps, and when two addresses count as the same
 * DApp.
 */
import { expect, test } from 'vitest'
import { hasDapp, readDapp } from './dappLink'

test.each([
  ['', ' www.example.org/swap ', { name: 'example.org', url: 'https://www.example.org/swap' }],
  [' My pool ', 'HTTPS://example.org', { name: 'My pool', url: 'HTTPS://example.org' }],
  ['x'.repeat(30), 'a.io', { name: 'x'.repeat(24), url: 'https://a.io' }],
  ['', 'http://example.org', null],
  ['', 'javascript:alert(1)//a.b', null],
  ['', 'localhost', null],
  ['', 'https://example/a.b', null],
  ['', 'two words.org', null],
  ['', '', null],
])('the name %j and the address %j make %j', (name, url, dapp) => {
  expect(readDapp(name, url)).toEqual(dapp)
})

test('a DApp is identified by its host', () => {
  const dapps = [{ name: 'A', url: 'https://www.example.org/a' }]
  expect(hasDapp(dapps, 'https://example.org/b')).toBe(true)
  expect(hasDapp(dapps, 'https://app.example.org')).toBe(false)
})
