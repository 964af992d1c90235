/*
 * Checks how a build reads its settings from environment variables: which values it refuses, how
 * it normalizes the others, what it reports as missing and what it passes on to the app. Refused
 * values must throw an error whose message names the cause, so each case in the table has a
 * pattern for it. Certificates are read from files and compared with the clock, which one test
 * moves forward.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { forApp, missingIn, readSettings, settings } from './settings'

const host = 'https://app.example.org'
// Restores the clock even if a test fails before it does so itself.
afterEach(() => void vi.useRealTimers())

// Repeating 'ab' 20 times gives the 40 hex digits of an address; 19 times gives 38, the cut
// address.
test.each([
  ['a misspelt name', { EXPO_PUBLIC_WEBHOST: host }, /EXPO_PUBLIC_WEBHOST/],
  ['an address without a scheme', { EXPO_PUBLIC_WEB_HOST: 'app.example.org' }, /WEB_HOST/],
  ['a misspelt chain', { VITE_NODES: `ETH=${host} SOLANA=${host}` }, /SOLANA/],
  ['a node without a URL', { VITE_NODES: 'ETH=' }, /ETH=/],
  [
    'a swap router with an unknown field',
    { EXPO_PUBLIC_SWAP_ROUTERS: `EVM=0x${'ab'.repeat(20)}/8d6a7c89/receiver:0.5` },
    /receiver:0.5/,
  ],
  [
    'a bridge with a minimum amount of an unknown coin',
    { EXPO_PUBLIC_SWAP_ROUTERS: `EVM=0x${'ab'.repeat(20)}/8d6a7c89/bridge/least:2` },
    /least:2/,
  ],
  ['a coin in place of its chain', { EXPO_PUBLIC_SWAP_ROUTERS: `BNB=0x${'ab'.repeat(20)}` }, /BNB/],
  ['a cut address', { EXPO_PUBLIC_PACKET_VAULT: `EVM=0x${'ab'.repeat(19)}` }, /no contract/],
  ['unsigned updates', { UPDATES_URL: host }, /UPDATES_CERTIFICATE/],
])('a build refuses %s', (_, env, reason) => {
  expect(() => readSettings(env)).toThrow(reason)
})

/** Valid for 100 years, but only for web servers. */
const WEB_CERTIFICATE = `-----BEGIN CERTIFICATE-----
MIIBdDCCARmgAwIBAgIUGM9765bHr/KKcn1IK32Bzq+EQcgwCgYIKoZIzj0EAwIw
DjEMMAoGA1UEAwwDd2ViMCAXDTI3MDEwMjE3MzUwNFoYDzIxMjYxMjA5MTczNTA0
WjAOMQwwCgYDVQQDDAN3ZWIwWTATBgcqhkjOPQIBBggqhkjOPQMBBwNCAARSx74b
qyexxICa8KqQqxuYYgmTrXDdPplEMPzurBZeQoKjgRA0eVqEfMNsxo+VT0L0DZm+
m9KHVF2GastGmZ4Fo1MwUTAdBgNVHQ4EFgQUeGKnMUTuGMQy7GrkCM8CwCqtvcMw
HwYDVR0jBBgwFoAUeGKnMUTuGMQy7GrkCM8CwCqtvcMwDwYDVR0TAQH/BAUwAwEB
/zAKBggqhkjOPQQDAgNJADBGAiEA3Dp+HZcQY4ENxGBLARe/C9ydLI5HQ4FaRiGE
byNevyMCIQDSsX13oiq4/mcvcSyWTwDu2MR3byS6bDBvigWz6EmMUA==
-----END CERTIFICATE-----`

test('a build refuses an update certificate that phones would refuse within five years', () => {
  const read = (UPDATES_CERTIFICATE: string) => readSettings({ UPDATES_CERTIFICATE })
  const certificate = 'scripts/testCertificate.pem' // ends in December 2126
  // The setting keeps the path, not the content of the file.
  expect(read(certificate)).toEqual({ UPDATES_CERTIFICATE: certificate })
  // From this day to December 2126 it is less than five years, so the certificate accepted above
  // is now refused.
  vi.setSystemTime('2122-01-01')
  expect(() => read(certificate)).toThrow('ends within 5 years')
  // With the clock still moved, the next certificate could be refused for its dates instead of its
  // purpose.
  vi.useRealTimers()

  const path = join(mkdtempSync(join(tmpdir(), 'zelvian-')), 'web.pem')
  // Nothing has been written to this path yet, which tests a missing file first.
  expect(() => read(path)).toThrow('could not read')
  writeFileSync(path, WEB_CERTIFICATE)
  expect(() => read(path)).toThrow('not for code signing')
})

test('a build normalizes its settings and lists what a published app will lack', () => {
  const VITE_NODES = `ETH=${host}/v2/key?a=b  ETH=${host} BTC=${host}`
  const values = readSettings({ VITE_NODES, EXPO_PUBLIC_WEB_HOST: `${host}/`, VITE_NAME: 'vite' })
  // The node list stays as it was, with its double space and second ETH node, while the host loses
  // its final slash. VITE_NAME is dropped without an error.
  expect(values).toEqual({ VITE_NODES, EXPO_PUBLIC_WEB_HOST: host })
  const missing = missingIn(values)
  expect(missing.join()).toContain('EXPO_PUBLIC_EXCHANGE_HOST')
  // Takes the chains from the message itself. If that line is missing, the result is undefined and
  // the next check fails.
  const chains = /^VITE_NODES has no node for: (.*)$/m.exec(missing.join('\n'))?.[1]?.split(', ')
  expect(chains).toEqual(expect.arrayContaining(['BASE', 'SOL']))
  expect(chains).not.toContain('ETH')
  // With a host on localhost, nothing is reported, although the other settings are missing here
  // too.
  expect(missingIn(readSettings({ EXPO_PUBLIC_WEB_HOST: 'http://localhost:8080' }))).toEqual([])
})

test('the app contains no password', () => {
  const secret = { ANDROID_KEYSTORE_PASSWORD: 'secret' }
  // readSettings accepts the password without an error, and forApp then leaves it out.
  expect(forApp(readSettings(secret))).toEqual({})
})

test('the publishing guide describes every setting', () => {
  // Names count only in backticks, as the guide writes them.
  const text = readFileSync('docs/publishing.md', 'utf8')
  expect(Object.keys(settings).filter((name) => !text.includes(`\`${name}\``))).toEqual([])
})
