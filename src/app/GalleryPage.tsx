import { SafeAreaProvider } from 'react-native-safe-area-context'
import { onOpen } from '../navigation/onOpen'
import { isThisMachine } from '../platform/isOwnOrigin'
import { webHost } from '../platform/settings'

/** Only against a service on this machine: /gallery is for those who build the app. */
export const wantsGallery =
  typeof location !== 'undefined' && location.pathname === '/gallery' && isThisMachine(webHost)

const GalleryPieces = onOpen(() => import('./GalleryPieces'), 'GalleryPieces')

/** Every part of the kit on one page. */
export function GalleryPage() {
  return (
    <SafeAreaProvider>
      <GalleryPieces />
    </SafeAreaProvider>
  )
}
