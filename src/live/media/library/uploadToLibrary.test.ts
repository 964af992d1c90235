/*
 * Runs uploads inside a flow, with the service, the token and the file transfer replaced by mocks.
 * The tests cover the headers for each kind of target, the message key after a failed transfer,
 * and a cancel in the middle of one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { Live } from '../../../api/live'
import { wait } from '../../../platform/durations'
import { webHost } from '../../../platform/settings'
import { startFlow } from './startFlow'
import { uploadToLibrary } from './uploadToLibrary'

/**
 * Vitest moves vi.mock above the imports, so the mock function it uses must be hoisted as well.
 */
const uploadFile = vi.hoisted(() => vi.fn())
vi.mock('../../../platform/uploadFile', () => ({ uploadFile }))
vi.mock('../../../api/transport', async (original) => ({
  ...(await original<object>()),
  getToken: async () => 'mine',
}))

const file = { uri: 'blob:1', name: 'a.mp3', size: 9 }
const media = { id: 4, kind: 'audio', status: 'ready' } as const
const opened = { ok: true, mediaId: 4, putUrl: `${webHost}/file`, headers: { authorization: 'x' } }
const upload = () => startFlow((signal) => uploadToLibrary('audio', file, {}, signal))

beforeEach(() => {
  vi.spyOn(Live, 'mediaUploadStart').mockResolvedValue(opened)
  // The reset also drops the calls counted in earlier tests, on which the last test relies.
  vi.spyOn(Live, 'mediaUploadDone').mockReset().mockResolvedValue({ media })
  uploadFile.mockReset().mockResolvedValue({ status: 200, body: '' })
})

// On the own host the token replaces the header from the service; elsewhere that header is kept
// and the token is not sent.
test.each([
  [`${webHost}/file`, { Authorization: 'Bearer mine' }],
  ['https://storage.example/file', { authorization: 'x' }],
])('an upload to %s sends %j', async (putUrl, headers) => {
  vi.mocked(Live.mediaUploadStart).mockResolvedValue({ ...opened, putUrl })
  expect(await upload().promise).toEqual(media)
  expect(uploadFile.mock.calls[0]?.slice(0, 3)).toEqual([putUrl, 'blob:1', headers])
})

test.each([
  [{ status: 403, body: '{"errKey":"live.media.err.storageFull"}' }, 'live.media.err.storageFull'],
  [{ status: 500, body: '<h1>Sorry</h1>' }, 'live.media.err.uploadFailed'],
])('a transfer answered with %j fails with %j', async (answer, errKey) => {
  uploadFile.mockResolvedValue(answer)
  await expect(upload().promise).rejects.toMatchObject({ errKey })
})

test('a cancelled upload ends at once and is not completed', async () => {
  let lose = (_: Error) => {}
  uploadFile.mockReturnValue(
    new Promise((_, reject) => {
      lose = reject
    }),
  )
  const { promise, cancel } = upload()
  await vi.waitFor(() => expect(uploadFile).toHaveBeenCalled())
  cancel()
  cancel()
  expect(await promise).toBeNull()
  lose(new Error('aborted'))
  // Gives the rejected transfer time to run on, so that a wrong completion call would be noticed.
  await wait(0)
  expect(Live.mediaUploadDone).not.toHaveBeenCalled()
})
