import {
  clearSharedPayloads,
  getResolvedSharedPayloadsAsync,
  getSharedPayloads,
  type ResolvedSharePayload,
} from 'expo-sharing'
import { AppState } from 'react-native'
import type { ShareInbox, ShareIntent } from './shareIntent.types'

export type { ShareIntent } from './shareIntent.types'

export const shareInbox: ShareInbox = {
  onShare(listener) {
    let seen = ''

    const look = async () => {
      const waiting = getSharedPayloads()
      const mark = JSON.stringify(waiting)
      if (mark === seen) return
      seen = mark
      if (waiting.length > 0) listener(intentOf(await getResolvedSharedPayloadsAsync()))
    }
    // Content that the system cannot read any more is as good as none.
    const lookQuietly = () => void look().catch(() => {})

    lookQuietly()
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active') lookQuietly()
    })
    return () => subscription.remove()
  },

  reset: clearSharedPayloads,
}

function intentOf(payloads: ResolvedSharePayload[]): ShareIntent {
  const files = payloads.filter(({ shareType }) => shareType !== 'text' && shareType !== 'url')
  return {
    type: payloads[0]?.shareType ?? 'text',
    text: payloads.find(({ shareType }) => shareType === 'text')?.value,
    webUrl: payloads.find(({ shareType }) => shareType === 'url')?.value,
    files: files.map((file) => ({
      path: file.contentUri ?? file.value,
      mimeType: file.contentMimeType ?? file.mimeType,
      fileName: file.originalName ?? undefined,
      size: file.contentSize ?? undefined,
    })),
  }
}
