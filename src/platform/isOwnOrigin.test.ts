/*
 * Checks pairs of an address and a home: scheme, host and port must all match, and plain HTTP
 * passes only on this machine.
 */
import { expect, test } from 'vitest'
import { isOwnOrigin } from './isOwnOrigin'

test.each([
  ['https://host.test/vessik-pk/?worker=1', 'https://host.test', true],
  ['https://HOST.test:443/', 'https://host.test', true],
  ['https://host.test.evil.test/', 'https://host.test', false],
  ['https://host.test@evil.test/', 'https://host.test', false],
  ['https://sub.host.test/', 'https://host.test', false],
  ['https://host.test:8443/', 'https://host.test', false],
  ['http://host.test/', 'https://host.test', false],
  ['http://host.test/', 'http://host.test', false],
  ['http://localhost:8080/vessik-v2/', 'http://localhost:8080', true],
  ['http://localhost:8081/', 'http://localhost:8080', false],
  ['http://127.0.0.1:8080/', 'http://localhost:8080', false],
  ['about:blank', 'https://host.test', false],
  ['data:text/html,x', 'https://host.test', false],
  ['', 'https://host.test', false],
])('%s is a page of %s: %s', (address, home, expected) => {
  expect(isOwnOrigin(address, home)).toBe(expected)
})
