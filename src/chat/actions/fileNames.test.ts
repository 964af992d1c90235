/*
 * Checks the file names made from message URLs and from names chosen by senders.
 */
import { expect, test } from 'vitest'
import { mediaExtension, safeFileName } from './fileNames'

// A dot in the host name or an ending with a hyphen does not count as an extension.
test.each([
  ['https://host/media/cat.webp?size=2', 'image', 'webp'],
  ['https://host/media/cat.JPEG', 'image', 'jpeg'],
  ['https://host.name/media/cat', 'image', 'jpg'],
  ['https://host/media/clip', 'video', 'mp4'],
  ['https://host/media/clip.a-b', 'video', 'mp4'],
] as const)('%s is saved as a %s with the ending %s', (address, kind, extension) => {
  expect(mediaExtension(address, kind)).toBe(extension)
})

// The long name keeps 70 - 4 = 66 characters before ".pdf".
test.each([
  ['a/b:c.txt', 'a_b_c.txt'],
  ['..\\up\n.txt', '.._up_.txt'],
  [undefined, 'stored.pdf'],
  [`${'长'.repeat(200)}.pdf`, `${'长'.repeat(66)}.pdf`],
])('the file %j is saved as %s', (name, written) => {
  expect(safeFileName(name, 'https://host/media/stored.pdf?x=1')).toBe(written)
})
