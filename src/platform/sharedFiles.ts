import type { SharePayload } from 'expo-sharing'
import app from '../../app.json'

/** Android reports contacts, CSV and HTML files as text, whose value is the address of the file. */
export const isFile = ({ shareType, value }: SharePayload) =>
  value.startsWith('content://') || !['text', 'url'].includes(shareType)

/**
 * Whether a file that was shared into the app is somebody else's. The system opens whatever another
 * app names, with this app's own rights, so the name may also lead into this app's private folders.
 */
export function isExternalFile(address: string): boolean {
  try {
    const { protocol, host, pathname } = new URL(address)
    // On Android: a document of another app. A user number may stand before the provider's name.
    if (protocol === 'content:') {
      const provider = decodeURIComponent(host).split('@').pop()?.toLowerCase() ?? ''
      return provider !== '' && !provider.startsWith(app.expo.android.package.toLowerCase())
    }
    // On iOS: the copy in the folder that the system shares between the app and its extension.
    const folders = decodeURIComponent(pathname).split('/')
    return (
      protocol === 'file:' &&
      folders.join('/').includes('/Containers/Shared/AppGroup/') &&
      !folders.includes('..')
    )
  } catch {
    return false // no address at all
  }
}
