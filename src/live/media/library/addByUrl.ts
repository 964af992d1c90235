/*
 * Hands the trimmed link to the service, turns a refusal into an error with a message key, and
 * polls the new item until it is processed.
 */
import { Live, type MediaItem, type MediaKind } from '../../../api/live'
import { refuse } from './MediaFlowError'
import { type OnConvert, waitUntilReady } from './waitUntilReady'

/** Adds media by URL. The service downloads it. */
export async function addByUrl(
  kind: MediaKind,
  link: string,
  onConvert?: OnConvert,
): Promise<MediaItem> {
  const { media } = await Live.mediaAddUrl({ kind, url: link.trim() }).catch(
    refuse('live.media.err.unreachable'),
  )
  return waitUntilReady(media, onConvert)
}
