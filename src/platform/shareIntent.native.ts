import { randomUUID } from 'expo-crypto'
import { cacheDirectory, copyAsync, getInfoAsync } from 'expo-file-system/legacy'
import { clearSharedPayloads, getSharedPayloads, type SharePayload } from 'expo-sharing'
import { AppState, Platform } from 'react-native'
import { androidFacts } from './androidFacts.native'
import { discardFile } from './discardFile'
import { isExternalFile, isFile } from './sharedFiles'
import type { SharedFile, ShareInbox, ShareIntent } from './shareIntent.types'

export type { ShareIntent } from './shareIntent.types'

/** The last reported content, so that each share is reported once. */
let lastReported = ''

export const shareInbox: ShareInbox = {
  onShare(listener) {
    const check = async () => {
      const waiting = getSharedPayloads()
      const mark = JSON.stringify(waiting)
      if (mark === lastReported) return
      lastReported = mark
      if (waiting.length > 0) listener(await toShareIntent(waiting))
    }
    // The app may no longer have access to the content.
    const checkSafely = () => void check().catch(() => {})

    checkSafely()
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active') checkSafely()
    })
    return () => subscription.remove()
  },

  reset() {
    // The same content may be shared again.
    lastReported = ''
    const files = getSharedPayloads().filter(isFile)
    clearSharedPayloads()
    // The share extension of iOS has copied them for this app. On Android they belong to other apps.
    if (Platform.OS !== 'ios') return
    for (const { value } of files) if (isExternalFile(value)) discardFile(value)
  },
}

async function toShareIntent(payloads: SharePayload[]): Promise<ShareIntent> {
  const files = payloads.filter(isFile)
  const first = (type: string) =>
    payloads.find((payload) => payload.shareType === type && !isFile(payload))?.value
  return {
    type: payloads[0]?.shareType ?? 'text',
    text: first('text'),
    webUrl: first('url'),
    files: await Promise.all(files.filter(({ value }) => isExternalFile(value)).map(copyOf)),
  }
}

/**
 * Copies a shared file at once, because the permission to read it expires. Chooses the file name itself:
 * `getResolvedSharedPayloadsAsync` uses the other app's name, which could point outside the cache folder.
 */
async function copyOf({ value, mimeType }: SharePayload): Promise<SharedFile> {
  const path = `${cacheDirectory}shared-${randomUUID()}`
  await copyAsync({ from: value, to: path })
  const info = await getInfoAsync(path)
  const name = androidFacts?.nameOf(value) ?? decodeURIComponent(value).split('/').pop()
  return {
    path,
    mimeType,
    fileName: name?.includes('.') ? name : undefined,
    size: info.exists ? info.size : undefined,
  }
}
