/*
 * Checks how shared content becomes message text and file messages.
 */
import { expect, test } from 'vitest'
import { fileMessage, sharedText } from './sharedContent'

// In the second case the text equals the link once it is trimmed, so one line remains.
test.each([
  [{ text: ' Look ', webUrl: 'https://a.example' }, 'Look\nhttps://a.example'],
  [{ text: 'https://a.example ', webUrl: 'https://a.example' }, 'https://a.example'],
  [{ text: '  ', webUrl: 'https://a.example' }, 'https://a.example'],
  [{}, ''],
])('%j is shared as %j', (intent, text) => {
  expect(sharedText(intent)).toBe(text)
})

// `toEqual` ignores undefined properties, so the image with sizes of 0 is expected without `w` and
// `h`. 1500 ms are 1.5 s, rounded to 2.
test.each([
  [
    { path: '/cache/1', mimeType: 'image/png', width: 0, height: 0 },
    { type: 'image', url: 'file:///cache/1' },
  ],
  [
    { path: 'blob:1', mimeType: 'video/mp4', width: 640, height: 360, duration: 1500 },
    { type: 'video', url: 'blob:1', fields: { w: 640, h: 360, dur: 2 } },
  ],
  [
    { path: '/cache/2', fileName: 'notes' },
    {
      type: 'file',
      url: 'file:///cache/2',
      fields: { name: 'notes', mime: 'application/octet-stream' },
    },
  ],
])('%j becomes a message', (file, message) => {
  expect(fileMessage(file)).toEqual(message)
})
