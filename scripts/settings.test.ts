import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { forApp, missingIn, readSettings, settings } from './settings'

const host = 'https://app.example.org'

test.each([
  ['a name that is misspelt', { EXPO_PUBLIC_WEBHOST: host }, /EXPO_PUBLIC_WEBHOST/],
  ['an address without its scheme', { EXPO_PUBLIC_WEB_HOST: 'app.example.org' }, /WEB_HOST/],
  ['a chain that is misspelt', { VITE_NODES: `ETH=${host} SOLANA=${host}` }, /SOLANA/],
  ['a node without an address', { VITE_NODES: 'ETH=' }, /ETH=/],
  [
    'a swap contract that is to say something nobody reads',
    { EXPO_PUBLIC_SWAP_ROUTERS: `EVM=0x${'ab'.repeat(20)}/8d6a7c89/receiver:0.5` },
    /CONTRIBUTING/,
  ],
  ['new code that nobody signs', { UPDATES_URL: host }, /UPDATES_CERTIFICATE/],
])('a build refuses %s', (_, env, reason) => {
  expect(() => readSettings(env)).toThrow(reason)
})

test('a build takes what was meant, and tells what a published app will lack', () => {
  const VITE_NODES = `ETH=${host}/v2/key?a=b  ETH=${host} BTC=${host}`
  const given = readSettings({ VITE_NODES, EXPO_PUBLIC_WEB_HOST: `${host}/`, VITE_NAME: 'vite' })
  expect(given).toEqual({ VITE_NODES, EXPO_PUBLIC_WEB_HOST: host })
  const missing = missingIn(given).join()
  expect(missing).toContain('EXPO_PUBLIC_EXCHANGE_HOST')
  expect(missing).not.toContain('VITE_NODES')
  expect(missingIn(readSettings({ EXPO_PUBLIC_WEB_HOST: 'http://localhost:8080' }))).toEqual([])
})

test('no password gets into the app', () => {
  const secret = { ANDROID_KEYSTORE_PASSWORD: 'secret' }
  expect(forApp(readSettings(secret))).toEqual({})
})

test('README.md names every setting', () => {
  const text = readFileSync('README.md', 'utf8')
  expect(Object.keys(settings).filter((name) => !text.includes(`\`${name}\``))).toEqual([])
})
