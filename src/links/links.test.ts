/*
 * Checks how scanned or pasted text becomes a link, a code or a payment recipient. Most tests are
 * tables of an input and its expected result, with null for text that must not match. The routing
 * test passes a fake navigate function and inspects its calls.
 */
import { expect, test, vi } from 'vitest'

// The link patterns are built from these hosts when their modules load, so the mock must be in
// place before the imports below. The port in webHost checks that patterns include it.
vi.mock('../platform/settings', () => ({
  webHost: 'https://app.zelvian.test:8443',
  secondWebHost: 'https://go.zelvian.test',
  profileHost: 'https://me.zelvian.test',
}))

const {
  extractGroupCode,
  extractHandle,
  extractHongbaoCode,
  extractLiveCode,
  extractRpCode,
  extractWcUri,
  firstZelvLink,
  isOwnLink,
  liveInvitation,
} = await import('./productLinks')
const { isRecipient } = await import('../chains/isAddress')
const { parseScanned, routeSocialScan } = await import('./scanRouting')

// The third text fails because the part after the scheme is tested for "wc:" before it is decoded.
// The fourth passes that test and is then decoded. Malformed escapes in "uri" give null instead of
// an exception.
test.each([
  ['wc:abc@2?relay-protocol=irn&symKey=1', 'wc:abc@2?relay-protocol=irn&symKey=1'],
  ['zelvian://wc?uri=wc%3Aabc%402%3Fa%3D1&x=2', 'wc:abc@2?a=1'],
  ['zelvian://wc%3Aabc%402', null],
  ['zelvian://wc:abc%402', 'wc:abc@2'],
  ['https://x.test/?uri=%E0%A4%A', null],
])('%j contains the pairing URI %j', (text, uri) => {
  expect(extractWcUri(text)).toBe(uri)
})

// A live code has no end check, so 15 characters are cut to the maximum of 12. A red packet code
// must end at "/", "?", "#" or the end of the text, so 13 letters give null. The host
// "appxzelvian" shows that dots in host names are matched literally.
test.each([
  [extractHongbaoCode, 'https://a.test/hongbao/?code=AbC123', 'AbC123'],
  [extractHongbaoCode, 'https://a.test/other/?code=AbC123', null],
  [extractGroupCode, 'https://a.test/g/abcd12', 'ABCD12'],
  [extractLiveCode, 'zelvian://x/live/abcde1234567890', 'ABCDE1234567'],
  [extractRpCode, 'zelvian://rp/abc123', 'ABC123'],
  [extractRpCode, 'https://app.zelvian.test:8443/rp/abc123?x', 'ABC123'],
  [extractRpCode, 'https://appxzelvian.test:8443/rp/abc123', null],
  [extractRpCode, 'zelvian://rp/abcdefghijklm', null],
  [extractHandle, 'https://me.zelvian.test/u/Ann_B', 'ann_b'],
  [extractHandle, 'korrimo://u/ann?from=qr', 'ann'],
  [extractHandle, 'https://evil.test/?https://me.zelvian.test/u/ann', null],
  [extractHandle, 'https://me.zelvian.test/u/ann.b', null],
])('%o finds the code in %s', (extract, text, code) => {
  expect(extract(text)).toBe(code)
})

const payee = '0x52908400098527886E0F7030069857D2E4169EE7'
const token = '0xdAC17F958D2ee523a2206206994597C13D831ec7'

// In a token transfer the address after "ethereum:" is the contract, so the payee must come from
// the query. Conflux addresses keep their prefix, while other schemes lose it.
test.each([
  [` ${payee} `, payee],
  [`ethereum:${payee}@1?value=1`, payee],
  [`ethereum:${token}@1/transfer?address=${payee}&uint256=1e6`, payee],
  [`ethereum:${token}/transfer?address=${payee}`, payee],
  [
    'cfx:aarc9abycue0hhzgyrr53m6cxedgccrmmyybjgh4xg@1029?a=1',
    'cfx:aarc9abycue0hhzgyrr53m6cxedgccrmmyybjgh4xg',
  ],
  ['bitcoin:bc1qxyz?amount=0.1', 'bc1qxyz'],
  ['BITCOIN:BC1QXYZ?amount=0.1', 'bc1qxyz'],
])('scanning %j returns the recipient %j', (text, recipient) => {
  expect(parseScanned(text)).toBe(recipient)
})

test.each([
  ['https://www.app.zelvian.test:8443/u/Ann_B', ['Profile', { handle: 'ann_b' }]],
  ['zelvian://g/abcd', ['GroupDiscover', { code: 'ABCD' }]],
  ['https://app.zelvian.test:8443/hongbao/?code=AbC123', ['ClaimHongbao', { code: 'ABC123' }]],
  ['https://evil.test/g/abcd', null],
  ['zelvian://live/abc', null],
])('scanning %j opens %j', (text, opened) => {
  const navigate = vi.fn()
  expect(routeSocialScan(text, { navigate })).toBe(opened !== null)
  // A rejected text must also leave navigation untouched, because the caller then tries it as a
  // recipient.
  expect(navigate.mock.calls).toEqual(opened ? [opened] : [])
})

// The third address differs from the token's only in its last digit, so its mixed-case checksum no
// longer fits.
test.each([
  ['ethereum:0xdAC17F958D2ee523a2206206994597C13D831ec7?value=1', true],
  ['BC1QAR0SRRR7XFKVY5L643LYDNW9RE59GTZZWF5MDQ', true],
  ['0xdAC17F958D2ee523a2206206994597C13D831ec8', false],
  ['a'.repeat(20), false],
])('%j contains a recipient: %s', (text, expected) => {
  expect(isRecipient(parseScanned(text))).toBe(expected)
})

// The host must be followed directly by "/", which rules out the longer "example.com" host. Ids
// keep their letter case and are cut at 32 characters, and one of two characters is too short.
test.each([
  ['see https://go.zelvian.test/g/AbC1 and https://go.zelvian.test/u/ann', ['group', 'AbC1']],
  ['HTTP://WWW.GO.ZELVIAN.TEST/LIVE/room12, now', ['live', 'room12']],
  [`http://go.zelvian.test/u/${'a'.repeat(40)}`, ['user', 'a'.repeat(32)]],
  ['http://go.zelvian.test/g/ab', null],
  ['http://go.zelvian.test.example.com/g/abcd', null],
  [null, null],
])('the text %j shows the link %j', (text, found) => {
  const link = firstZelvLink(text)
  expect(link && [link.kind, link.id]).toEqual(found)
})

// The invitation pattern needs at least 4 characters after "/live/", so "abc" is left as plain
// text.
test('an invitation to a live room is split into its link and text', () => {
  const url = 'https://go.zelvian.test/live/abcd'
  expect(liveInvitation(`Ann is live ${url}`)).toEqual({ url, rest: 'Ann is live' })
  expect(liveInvitation('Ann is live https://go.zelvian.test/live/abc')).toBeNull()
})

test.each([
  ['korrimo://g/abcd', true],
  ['https://go.zelvian.test/g/abcd', true],
  ['https://evil.test/?to=https://go.zelvian.test/g/abcd', false],
])('%s is a link of the app: %s', (url, isOwn) => {
  expect(isOwnLink(url)).toBe(isOwn)
})
