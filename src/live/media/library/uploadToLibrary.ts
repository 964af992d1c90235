/*
 * Sends a local file in three steps: the service opens an upload and names the target URL, the
 * file is PUT there, and the service is told that it has arrived. Then the item is polled until it
 * is processed. The signal is checked before and after the transfer, so a cancelled one is not
 * reported as complete.
 */
import { Live, type MediaItem, type MediaKind } from '../../../api/live'
import { getToken, parseJson } from '../../../api/transport'
import { isOwnOrigin } from '../../../platform/isOwnOrigin'
import { localFiles } from '../../../platform/localFiles'
import { webHost } from '../../../platform/settings'
import { uploadFile } from '../../../platform/uploadFile'
import { MediaFlowError, refuse } from './MediaFlowError'
import { type OnConvert, waitUntilReady } from './waitUntilReady'

/** Progress is a number from 0 to 1. */
export type FlowProgress = {
  onCompress?: (part: number) => void
  onUploadStart?: () => void
  onProgress?: (part: number) => void
  onConvert?: OnConvert
}

type LocalFile = { uri: string; name: string; size: number }

/** Returns the size given by the picker or by the file system, or 0 if both fail. */
export const fileSize = async (uri: string, picked = 0): Promise<number> =>
  picked > 0 ? picked : ((await localFiles.sizeOf(uri).catch(() => null)) ?? 0)

/** Uploads a local file to the user's library, and waits until it is playable. */
export async function uploadToLibrary(
  kind: MediaKind,
  { uri, name, size }: LocalFile,
  { onProgress, onConvert }: FlowProgress,
  signal: AbortSignal,
): Promise<MediaItem | null> {
  if (signal.aborted) return null
  const upload = await Live.mediaUploadStart({ kind, filename: name, size }).catch(refuse())
  const { ok, mediaId, putUrl } = upload
  if (!ok || !mediaId || !putUrl) {
    throw new MediaFlowError(upload.errKey || 'live.media.err.generic')
  }

  const headers = await withToken(upload.headers ?? {}, putUrl)
  // Covers a cancel during the calls above, before the file is sent.
  if (signal.aborted) return null
  const response = await uploadFile(putUrl, uri, headers, {
    method: 'PUT',
    onProgress: (part) => {
      if (!signal.aborted) onProgress?.(part)
    },
    signal,
  }).catch(() => null)
  // A transfer that ends because of a cancel can leave no response, so this check must come before
  // the one for failures.
  if (signal.aborted) return null
  if (!response || response.status < 200 || response.status > 299) {
    // The body may be missing or not JSON, as with an HTML error page; the fallback key is used
    // then.
    const { errKey } = (parseJson(response?.body ?? '') ?? {}) as { errKey?: string }
    throw new MediaFlowError(errKey || 'live.media.err.uploadFailed')
  }
  onProgress?.(1)

  const { media } = await Live.mediaUploadDone(mediaId).catch(refuse())
  return waitUntilReady(media, onConvert, signal)
}

/** Does not send the session token to other servers. */
async function withToken(headers: Record<string, string>, putUrl: string) {
  const token = isOwnOrigin(putUrl, webHost) ? await getToken() : null
  if (!token) return headers
  // Header names ignore case, so an "authorization" from the service would otherwise go out beside
  // the one added below.
  const others = Object.entries(headers).filter(([name]) => !/^authorization$/i.test(name))
  return { ...Object.fromEntries(others), Authorization: `Bearer ${token}` }
}
