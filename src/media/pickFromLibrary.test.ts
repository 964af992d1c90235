/*
 * Checks the video path of `_materializeAsset`, which returns before any resizing.
 */
import { expect, test } from 'vitest'
import { _materializeAsset } from './pickFromLibrary'

test('a picked video has its MIME type and its duration in whole seconds', async () => {
  const item = { id: 'a', uri: 'file:a', fileName: 'a.mov', width: 40, height: 30, duration: 64.6 }
  const request = { mediaType: 'video', base64: false, quality: 1 } as const
  // `Math.round` turns 64.6 into 65; the MIME type ignores the `.mov` extension.
  expect(await _materializeAsset(item, request)).toMatchObject({
    ...{ uri: 'file:a', duration: 65, mimeType: 'video/mp4' },
  })
})
