/*
 * Lets the user pick one document, finds its size and an upload name, and passes it to the shared
 * upload. It runs inside a flow, so a cancel settles the promise with null even while a step is
 * pending.
 */
import type { MediaItem, MediaKind } from '../../../api/live'
import { pickDocument } from '../../../platform/pickers'
import { uploadName } from './fileNames'
import { MediaFlowError } from './MediaFlowError'
import { type Flow, startFlow } from './startFlow'
import { type FlowProgress, fileSize, uploadToLibrary } from './uploadToLibrary'

const TYPES: Record<MediaKind, string[]> = {
  audio: ['audio/*'],
  video: ['video/mp4', 'video/quicktime'],
  pdf: ['application/pdf'],
}

/** Uploads a file of this device. The service checks whether it is playable. */
export const pickAndUpload = (kind: MediaKind, progress: FlowProgress): Flow<MediaItem> =>
  startFlow(async (signal) => {
    const { assets } = await pickDocument({ type: TYPES[kind], copyToCacheDirectory: true })
    const file = assets?.[0]
    // Nothing was picked, which is not an error.
    if (!file) return null
    const size = await fileSize(file.uri, file.size)
    // A size of 0 means an empty file or one whose size could not be read.
    if (!size) throw new MediaFlowError('live.media.err.badFile')
    const name = uploadName(kind, file)
    return uploadToLibrary(kind, { uri: file.uri, name, size }, progress, signal)
  })
