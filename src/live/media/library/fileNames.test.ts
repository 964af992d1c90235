/*
 * Checks how extensions are read from names and URLs, and how an upload gets a name with a fitting
 * extension.
 */
import { expect, test } from 'vitest'
import { extOf, fallbackName, uploadName } from './fileNames'

// The query is cut off first, so its .pdf does not count; "backup" has six letters, one more than
// an extension may have.
test.each([
  ['https://a.example/Talk.MP3?x=1.pdf', 'mp3'],
  ['notes', ''],
  ['archive.backup', ''],
  ['.mov', 'mov'],
])('the extension of %j is %j', (name, extension) => {
  expect(extOf(name)).toBe(extension)
})

test('a file without a name is named after the minute it was picked', () => {
  // Months count from 0, so 4 is May.
  const pickedAt = new Date(2024, 4, 1, 9, 7)
  expect(fallbackName('video', 'content://4711', pickedAt)).toBe('Video 2024-05-01 09.07.mp4')
  expect(fallbackName('audio', 'file:///x.WAV', pickedAt)).toBe('Audio 2024-05-01 09.07.wav')
})

test.each([
  [{ name: 'Song.MP3', uri: 'blob:1' }, 'Song.mp3'],
  [{ name: 'notes', uri: 'file:///cache/1.PDF' }, 'notes.pdf'],
  [{ name: 'clip', uri: 'blob:1', mimeType: 'video/quicktime' }, 'clip.mov'],
  [{ name: 'voice', uri: 'blob:1', mimeType: 'audio/x-unknown' }, 'voice'],
])('%j is sent as %j', (file, name) => {
  expect(uploadName('pdf', file)).toBe(name)
})
