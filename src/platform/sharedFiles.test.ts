/*
 * Checks which addresses count as files of another app, and which payloads count as files at all.
 * The refused addresses include this app's own providers, also behind a user name, an encoded "@"
 * or capitals.
 */
import { expect, test } from 'vitest'
import { isExternalFile, isFile } from './sharedFiles'

/**
 * Rows that climb out of this folder still begin with it, so comparing the prefix alone would
 * accept them.
 */
const shared = 'file:///private/var/mobile/Containers/Shared/AppGroup/1A2B'

test.each([
  ['content://com.photos.provider/photo/1', true],
  ['content://app.zelvian.wallet.FileSystemFileProvider/files/keys.db', false],
  ['content://10@app.zelvian.wallet.SharingFileProvider/cache/a', false],
  ['content://10%40APP.zelvian.wallet.x/a', false],
  ['file:///data/data/app.zelvian.wallet/databases/RKStorage', false],
  [`${shared}/photo.jpg`, true],
  [`${shared}/../../../Data/Application/3C/Documents/a`, false],
  [`${shared}/..%2F..%2F..%2FData/a`, false],
  ['photo.jpg', false],
])('%s is a file of another app: %s', (uri, expected) => {
  expect(isExternalFile(uri)).toBe(expected)
})

// A text payload can be a file, like the contact card, but text that merely mentions a content
// address is not.
test.each([
  [{ shareType: 'text', value: 'content://contacts/ann.vcf', mimeType: 'text/x-vcard' }, true],
  [{ shareType: 'image', value: `${shared}/photo.jpg` }, true],
  [{ shareType: 'text', value: 'Look: content://a' }, false],
  [{ shareType: 'url', value: 'https://example.org/a.csv' }, false],
] as const)('%j is a file: %s', (payload, expected) => {
  expect(isFile(payload)).toBe(expected)
})
