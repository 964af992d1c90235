/*
 * Asks the service about an item, with pauses of two seconds, until it is no longer processing,
 * the time is up or the caller cancels. Then it returns the item or throws an error with a message
 * key.
 */
import { Live, type MediaItem } from '../../../api/live'
import { wait } from '../../../platform/durations'
import { MediaFlowError } from './MediaFlowError'

const POLL_MS = 2000
const TIMEOUT_MS = 240_000

export type OnConvert = (done: number, total: number) => void

/** Waits until the service has processed an item. */
export async function waitUntilReady(
  added: MediaItem,
  onConvert?: OnConvert,
  signal?: AbortSignal,
): Promise<MediaItem> {
  const deadline = Date.now() + TIMEOUT_MS
  let item = added
  while (item.status === 'processing' && Date.now() < deadline && !signal?.aborted) {
    await wait(POLL_MS)
    try {
      const { media, progress } = await Live.mediaGet(item.id)
      if (media) item = media
      if (progress && !signal?.aborted) onConvert?.(progress.done, progress.total)
    } catch {
      // The next round asks again.
    }
  }
  if (item.status === 'failed') {
    throw new MediaFlowError(item.err || 'live.media.err.convertFailed')
  }
  // A cancel can end here too, but the flow has resolved to null by then, so the error goes
  // unseen.
  if (item.status === 'processing') throw new MediaFlowError('live.media.err.convertTimeout')
  return item
}
