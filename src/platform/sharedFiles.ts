import type { SharePayload } from 'expo-sharing'
import app from '../../app.json'

/** Android reports contacts, CSV and HTML files as text, whose value is the address of the file. */
export const isFile = ({ shareType, value }: SharePayload) =>
  value.startsWith('content://') || !['text', 'url'].includes(shareType)

/**
 * Whether a shared file comes from another app. The system opens any URI with this app's permissions, so
 * a malicious app could share the URI of a private file of this app.
 */
export function isExternalFile(address: string): boolean {
  try {
    const { protocol, host, pathname } = new URL(address)
    // On Android: a document of another app. The host can start with a user ID, as in "10@provider".
    if (protocol === 'content:') {
      const provider = decodeURIComponent(host).split('@').pop()?.toLowerCase() ?? ''
      return provider !== '' && !provider.startsWith(app.expo.android.package.toLowerCase())
    }
    // On iOS: a copy in the app group, which the share extension has created.
    const folders = decodeURIComponent(pathname).split('/')
    return (
      protocol === 'file:' &&
      folders.join('/').includes('/Containers/Shared/AppGroup/') &&
      !folders.includes('..')
    )
  } catch {
    return false // Not a URI.
  }
}
